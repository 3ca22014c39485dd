// Gems that fly to their counter, which counts along.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIGemReward : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  void UpdateNumGems(int /*start*/, int /*end*/, int /*particles*/) {}
  void StopAnimation() {}  // the counter shows what the player has
};

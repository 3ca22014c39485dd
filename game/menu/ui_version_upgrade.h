// Asks for a newer version of the game, or insists on it.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIVersionUpgrade : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  Pushed<bool> VisibleForceUpgrade;
  void SetVisibleRecommendUpgrade(bool /*visible*/) {}
};

// The sign of doubled coins beside the counter, with the time that is left.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UICoinDoublerIndicator : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  void UpdateCoinDoublerBubbleVisibility() {}
  void Refresh() {}
  void Reset() {}
};

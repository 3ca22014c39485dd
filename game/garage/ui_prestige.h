// The bar of the prestige level.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UILevelFillBar : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
};

class UIPrestige : public UILevelFillBar {
 public:
  using UILevelFillBar::UILevelFillBar;
  void Refresh() {}  // from the saved points
  void Refresh(int /*points*/) {}
  void Refresh(int /*previousPoints*/, int /*points*/) {}  // level by level
};

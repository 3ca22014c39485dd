// The arenas to choose from, and the way to private matches.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UILevelSelect : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  Pushed<bool> VisibleLoader;
};

// The languages of the game, each under its own name.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UILanguages : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
};

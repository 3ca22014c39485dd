// Joins a private match by its code.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIPrivateMatchJoin : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
};

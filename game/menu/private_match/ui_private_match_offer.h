// Tells of private matches, once.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIPrivateMatchOffer : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
};

// Who leads in a private match.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIScoreBoard : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
};

// How the line is, and the regions to choose from.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UINetworkStatus : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
};

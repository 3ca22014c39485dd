// What the levels have brought and will bring.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIPrestigeInfo : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
};

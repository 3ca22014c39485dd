// Two vehicles that can be had before all others.
#pragma once

#include "game/menu/ui_abstract_context.h"
#include "game/menu/ui_delayed_close_button.h"

class UIUpcomingCarPurchase : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  UIDelayedCloseButton CloseButton{ParentBinding(), *this, UIDelayedCloseButton::DEFAULT_DELAY_TIME};
};

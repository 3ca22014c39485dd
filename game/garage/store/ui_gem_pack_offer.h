// A gem pack that is on sale for some minutes.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIGemPackOffer : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  void OnReceivedBillingProducts() {}
};

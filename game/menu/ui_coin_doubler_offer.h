// Offers to double all coins of a week.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UICoinDoublerOffer : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  void OnReceivedBillingProducts() {}
};

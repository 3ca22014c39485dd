// The gem shop.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIGems : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  void OnReceivedBillingProducts() {}
};

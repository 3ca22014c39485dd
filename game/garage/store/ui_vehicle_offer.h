// A vehicle that is on sale for some minutes.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIVehicleOffer : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  void OnReceivedBillingProducts() {}
  void RefreshContents() {}
};

// The one-time pack for new players: as a card, which can be closed, or as a banner.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIStartPackOffer : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  UIStartPackOffer(UIMainMenuBinding& binding, bool /*hasCloseButton*/) : UIAbstractContext(binding) {}
  void OnReceivedBillingProducts() {}
};

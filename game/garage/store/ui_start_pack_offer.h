// The one-time pack for new players: as a card, which can be closed, or as a banner.
#pragma once

#include "game/garage/store/ui_timed_offer.h"
#include "game/menu/ui_delayed_close_button.h"

class UIStartPackOffer : public UITimedOffer {
 public:
  UIStartPackOffer(UIMainMenuBinding& binding, bool hasCloseButton);
  const ContextMembers& Members() const override;
  void OnReceivedBillingProducts() override;
  void PurchaseStartPack();

  UIDelayedCloseButton CloseButton;
  Pushed<int> GemsPrice;

 protected:
  void OnVisibilityChanged(bool visible) override;
  double SecondsLeft() const override;
  std::string TextOf(int secondsLeft) const override;

 private:
  void LevelDestroy();
  const bool _hasCloseButton;
};

// Offers the coin doubler, which doubles all coins for a week, or shows how long it still runs.
#pragma once

#include <string>

#include "game/menu/ui_abstract_context.h"

class UICoinDoublerOffer : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;

  void OnReceivedBillingProducts() { RefreshPrice(); }
  void RefreshUI();
  void RefreshPrice();
  void PurchaseCoinDoubler();
  void Close() { SetVisible(false); }
  static std::string TextTimeLeft();  // of the active doubler
  static std::string TextOf(double seconds);

 protected:
  void OnVisibilityChanged(bool visible) override;
  Callback<> BackAction() override { return {this, &UICoinDoublerOffer::BackButtonClose}; }

 private:
  void BackButtonClose();
  void OnFinished();
  void TakeBack(int64_t startTime, int64_t endTime);

  Pushed<std::string> FormattedPrice, CoinDoublerExpiredTime;
  Pushed<bool> VisibleCoinDoublerActive;
};

// The one place where purchases are made: from the press to the gems and the word of thanks.
#pragma once

#include <string>

#include "engine/object/event.h"

class UIMainMenuBinding;
struct GemPack;

class StoreController : public Referable {
 public:
  explicit StoreController(UIMainMenuBinding& binding) : _parentBinding(binding) {}
  void RequestBillingProducts() {}

  struct Answers {
    Callback<bool> onFinishPurchase;   // whether the store has sold it
    Callback<bool> onVerifyPurchase;   // whether its receipt is right
    Callback<bool> onConfirmPurchase;  // the player has read what he got
  };
  // timeRemaining: minutes for which the offer still stands, 0 without such a limit. forceConfirm: also a pack without
  // gems is acknowledged.
  void PurchaseGemPack(GemPack& /*pack*/, int /*timeRemaining*/, Answers /*answers*/, bool /*forceConfirm*/) {}

 private:
  [[maybe_unused]] UIMainMenuBinding& _parentBinding;
};

// Hears of what a store grants by itself.
class StoreListener : public Referable {
 public:
  StoreListener(Callback<const GemPack&> onGemsRewarded, Callback<std::string> onCarUnlocked)
      : _onGemsRewarded(std::move(onGemsRewarded)), _onCarUnlocked(std::move(onCarUnlocked)) {}
  void RegisterCallbacks() {}
  void UnregisterCallbacks() {}

 private:
  Callback<const GemPack&> _onGemsRewarded;
  Callback<std::string> _onCarUnlocked;
};

// Handles all purchases: from the click to the gems and the confirmation.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/object/event.h"
#include "engine/time/routine.h"

class PlayerPersistentState;
class UIMainMenuBinding;
struct GemPack;
struct IBillingProduct;
struct StoreTransaction;

class StoreController : public Referable {
 public:
  explicit StoreController(UIMainMenuBinding& binding) : _parentBinding(binding) {}
  void RequestBillingProducts();  // if they are not known yet
  // Run it while prices are shown. Loads them as soon as there is a network.
  Routine WatchNetwork();

  struct Answers {
    // Changes made by the first two are saved together with the gems.
    Callback<bool> onFinishPurchase;   // true if the store has sold it
    Callback<bool> onVerifyPurchase;   // true if the receipt is valid; may be called much later
    Callback<bool> onConfirmPurchase;  // the player has closed the confirmation
  };
  // timeRemaining: minutes until the offer ends, 0 if it does not. forceConfirm: shows the confirmation even for packs
  // without gems.
  void PurchaseGemPack(GemPack& gemPack, int timeRemaining, Answers answers, bool forceConfirm);

 private:
  struct Purchase;
  void OnReceivedBillingProducts();
  void OnTransaction(const std::shared_ptr<Purchase>& purchase, bool success);
  void Thank(const std::shared_ptr<Purchase>& purchase);
  void OnVerified(const std::shared_ptr<Purchase>& purchase, bool verified);
  void ShowMessage(const char* key);
  void Block(bool isBusy);
  static void AddIAPAnalytics(const GemPack& gemPack, int timeRemaining);
  UIMainMenuBinding& _parentBinding;
  int _gemsSold = 0;  // since the game began
  bool _isBusy = false;
};

// Delivers purchases of an earlier run that ended before the store had answered.
class StoreListener : public Referable {
 public:
  StoreListener(Callback<const GemPack&> onGemsRewarded, Callback<std::string> onCarUnlocked)
      : _onGemsRewarded(std::move(onGemsRewarded)), _onCarUnlocked(std::move(onCarUnlocked)) {}
  void RegisterCallbacks();
  void UnregisterCallbacks();

 private:
  void Grant(const std::vector<StoreTransaction>& transactions);
  Callback<const GemPack&> _onGemsRewarded;
  Callback<std::string> _onCarUnlocked;
};

namespace ShopUtils {
// Returns "Buy" until the store has sent the price.
std::string GetLocalisedPrice(const std::shared_ptr<const IBillingProduct>& billingProduct);
// Returns the store's product for a pack, and caches it in the pack. Null if not known yet.
const std::shared_ptr<const IBillingProduct>& ProductOf(GemPack& gemPack);
void RefreshProduct(GemPack* gemPack);  // call it after the store has sent its products; null does nothing
}  // namespace ShopUtils

// The one place where purchases are made: from the press to the gems and the word of thanks.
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
  void RequestBillingProducts();  // unless they are known
  // For as long as prices are shown: whoever came without a network sees them when there is one.
  Routine WatchNetwork();

  struct Answers {
    // What these two grant or take back is saved together with the gems.
    Callback<bool> onFinishPurchase;   // whether the store has sold it
    Callback<bool> onVerifyPurchase;   // whether its receipt is right; may come much later
    Callback<bool> onConfirmPurchase;  // the player has read what he got
  };
  // timeRemaining: minutes for which the offer still stands, 0 without such a limit. forceConfirm: also a pack without
  // gems is acknowledged.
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

// Grants what was paid for in an earlier run, which ended before the store had answered.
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
// "Buy" while the store has not told it.
std::string GetLocalisedPrice(const std::shared_ptr<const IBillingProduct>& billingProduct);
// The store's product of a pack, which the pack then keeps; none while it is not known.
const std::shared_ptr<const IBillingProduct>& ProductOf(GemPack& gemPack);
void RefreshProduct(GemPack* gemPack);  // the store has told its products; no pack: nothing
}  // namespace ShopUtils

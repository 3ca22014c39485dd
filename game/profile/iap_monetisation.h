// Purchases with money. The buyer is told when the store has sold something, and grants it then; should the receipt
// prove false later, it is told of that too, and takes back what it has granted.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/event.h"
#include "game/core/service.h"

struct StoreTransaction;

// What the store sells, in its own words.
struct IBillingProduct {
  std::string ProductIdentifier;
  std::string LocalizedPrice, CurrencyCode, CurrencySymbol;  // in the player's currency
  bool IsGift = false;                                       // it costs nothing
};

class IIAPMonetisation {
 public:
  using Product = std::shared_ptr<const IBillingProduct>;
  using BuyProductCompletion = Callback<const StoreTransaction*>;

  virtual ~IIAPMonetisation() = default;
  static std::unique_ptr<IIAPMonetisation> OfDevice();

  virtual bool IsPurchasingProduct() const = 0;
  virtual bool DidVerifyReceipt() const = 0;
  virtual void SetDidVerifyReceipt(bool verified) = 0;
  virtual Product GetBillingProduct(std::string_view id) const = 0;     // none while the store has not delivered it
  virtual bool SellsNow(const IBillingProduct&) const { return true; }  // else tomorrow
  // One at a time: a new purchase takes the place of one that the store has not answered. Receipts are told of long
  // after. False, and nobody is called, without a product.
  virtual bool PurchaseProduct(const Product& product, Callback<bool> onPurchasedProduct,
                               Callback<bool> onPurchaseVerified) = 0;
  virtual void RequestAvailableBillingProduct(Callback<> didFinish) = 0;  // nothing while a request runs
  virtual bool HasBillingProduct() const = 0;
  virtual void RegisterCallbacks(BuyProductCompletion purchased, BuyProductCompletion verified) = 0;
  virtual void UnregisterCallbacks(const BuyProductCompletion& purchased, const BuyProductCompletion& verified) = 0;
  // What was paid for when the game ended before the store had answered: nobody has granted it yet.
  Callback<const std::vector<StoreTransaction>&> onIncompletePurchaseFinished;
};

class IAPMonetisation : public Service<IIAPMonetisation> {};

namespace Utils {
std::string CurrencyCode();  // of the store; empty while it has not answered
inline bool CurrencyIsAUD() { return CurrencyCode() == "AUD"; }
inline bool CurrencyIsYuan() { return CurrencyCode() == "CNY"; }
}  // namespace Utils

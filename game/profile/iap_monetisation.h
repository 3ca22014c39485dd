// In-app purchases (IAP). The caller grants a product when the store reports the sale. If its receipt turns out to be
// false later, the caller is told, and takes the product back.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/event.h"
#include "game/core/service.h"

struct StoreTransaction;

// A product as the store describes it.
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
  virtual Product GetBillingProduct(std::string_view id) const = 0;     // null until the store has delivered it
  virtual bool SellsNow(const IBillingProduct&) const { return true; }  // false: not before tomorrow
  // One at a time: a new purchase replaces one that the store has not answered. The receipt may be verified much later.
  // Without a product, returns false and calls neither callback.
  virtual bool PurchaseProduct(const Product& product, Callback<bool> onPurchasedProduct,
                               Callback<bool> onPurchaseVerified) = 0;
  virtual void RequestAvailableBillingProduct(Callback<> didFinish) = 0;  // ignored while a request is running
  virtual bool HasBillingProduct() const = 0;
  virtual void RegisterCallbacks(BuyProductCompletion purchased, BuyProductCompletion verified) = 0;
  virtual void UnregisterCallbacks(const BuyProductCompletion& purchased, const BuyProductCompletion& verified) = 0;
  // Purchases of earlier runs that were paid for but not granted, as the game ended before the store had answered.
  Callback<const std::vector<StoreTransaction>&> onIncompletePurchaseFinished;
};

class IAPMonetisation : public Service<IIAPMonetisation> {};

namespace Utils {
std::string CurrencyCode();  // of the store; empty until it has answered
inline bool CurrencyIsAUD() { return CurrencyCode() == "AUD"; }
inline bool CurrencyIsYuan() { return CurrencyCode() == "CNY"; }
}  // namespace Utils

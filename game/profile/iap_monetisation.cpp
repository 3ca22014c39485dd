#include "game/profile/iap_monetisation.h"

#include <algorithm>

#include "game/profile/iap_settings.h"
#include "game/profile/services/service_settings.h"
#include "game/profile/services/store_billing.h"

namespace {

class IAPMonetisationDefault : public IIAPMonetisation, public Referable {
 public:
  using Self = IAPMonetisationDefault;

  IAPMonetisationDefault() {
    IStoreBilling& store = StoreBilling::Instance();
    store.onProducts.Add({this, &Self::OnProducts});
    store.onPurchaseFinished.Add({this, &Self::OnPurchaseFinished});
    store.onVerificationFinished.Add({this, &Self::OnVerificationFinished});
    store.onIncompletePurchasesFinished.Add({this, [this](const std::vector<StoreTransaction>& transactions) {
                                               onIncompletePurchaseFinished(transactions);
                                             }});
  }

  bool IsPurchasingProduct() const override { return _isPurchasingProduct; }
  bool DidVerifyReceipt() const override { return _didVerifyReceipt; }
  void SetDidVerifyReceipt(bool verified) override { _didVerifyReceipt = verified; }
  bool HasBillingProduct() const override { return !_availableProducts.empty(); }
  Product GetBillingProduct(std::string_view id) const override {
    for (const Product& product : _availableProducts) {
      if (product->ProductIdentifier == id) return product;
    }
    return nullptr;
  }

  void RequestAvailableBillingProduct(Callback<> didFinish) override {
    if (std::exchange(_inRequestingBillingProduct, true)) return;
    _didFinishRequestForBillingProducts = std::move(didFinish);
    const auto settings = IAPSettings::Instance();
    StoreBilling::Instance().RequestProducts(settings ? settings->ProductIDs() : std::vector<std::string>());
  }

  bool SellsNow(const IBillingProduct& product) const override {
    return StoreBilling::Instance().SellsNow(product.ProductIdentifier);
  }

  bool PurchaseProduct(const Product& product, Callback<bool> onPurchasedProduct,
                       Callback<bool> onPurchaseVerified) override {
    if (!product) return false;
    std::erase_if(_purchases, [](const Purchase& each) { return !each.isSold; });
    _purchases.push_back({product->ProductIdentifier, std::move(onPurchasedProduct), std::move(onPurchaseVerified)});
    _isPurchasingProduct = true;
    _didVerifyReceipt = false;
    StoreBilling::Instance().Buy(*product);
    return true;
  }

  void RegisterCallbacks(BuyProductCompletion purchased, BuyProductCompletion verified) override {
    _onDidFinishProductPurchase.Add(std::move(purchased));
    _onDidFinishVerifyingPurchase.Add(std::move(verified));
  }
  void UnregisterCallbacks(const BuyProductCompletion& purchased, const BuyProductCompletion& verified) override {
    _onDidFinishProductPurchase.Remove(purchased);
    _onDidFinishVerifyingPurchase.Remove(verified);
  }

 private:
  // Each purchase keeps its own callbacks, as its receipt may be verified only after the next purchase has begun.
  struct Purchase {
    std::string product;
    Callback<bool> onPurchased, onVerified;
    bool isSold = false;
  };
  // Returns end() if the transaction belongs to none of the purchases.
  std::vector<Purchase>::iterator Find(const StoreTransaction* transaction, bool isSold) {
    return std::find_if(_purchases.begin(), _purchases.end(), [&](const Purchase& each) {
      return each.isSold == isSold && (!transaction || transaction->productIdentifier == each.product);
    });
  }

  void OnProducts(const IStoreBilling::Products& products, std::string error) {
    _inRequestingBillingProduct = false;
    _availableProducts = error.empty() ? products : IStoreBilling::Products();
    std::exchange(_didFinishRequestForBillingProducts, {})();
  }

  void OnPurchaseFinished(const StoreTransaction* transaction) {
    const auto purchase = Find(transaction, false);
    if (purchase == _purchases.end()) return;
    const Callback<bool> onPurchased = purchase->onPurchased;
    const bool isPurchased = transaction && transaction->state == StoreTransaction::State::Purchased;
    purchase->isSold = true;
    if (!isPurchased) {
      _purchases.erase(purchase);
      _isPurchasingProduct = _didVerifyReceipt = false;
    }
    onPurchased(isPurchased);
  }

  // Calls back only if the receipt is false.
  void OnVerificationFinished(const StoreTransaction* transaction) {
    const auto purchase = Find(transaction, true);
    if (purchase == _purchases.end()) return;
    const Callback<bool> onVerified = purchase->onVerified;
    _purchases.erase(purchase);
    _didVerifyReceipt = true;
    if (transaction && transaction->verification == StoreTransaction::Verification::Failed) onVerified(false);
  }

  IStoreBilling::Products _availableProducts;
  std::vector<Purchase> _purchases;  // that the store has not finished
  Callback<> _didFinishRequestForBillingProducts;
  bool _inRequestingBillingProduct = false, _isPurchasingProduct = false, _didVerifyReceipt = false;
  Event<const StoreTransaction*> _onDidFinishProductPurchase, _onDidFinishVerifyingPurchase;
};

class NullIAPMonetisation : public IIAPMonetisation {
 public:
  bool IsPurchasingProduct() const override { return false; }
  bool DidVerifyReceipt() const override { return _didVerifyReceipt; }
  void SetDidVerifyReceipt(bool verified) override { _didVerifyReceipt = verified; }
  Product GetBillingProduct(std::string_view id) const override {
    return std::make_shared<IBillingProduct>(IBillingProduct{std::string(id), "99.99", "AUD", "$"});
  }
  bool PurchaseProduct(const Product&, Callback<bool> onPurchasedProduct, Callback<bool> onPurchaseVerified) override {
    onPurchasedProduct(true);
    onPurchaseVerified(true);
    return true;
  }
  void RequestAvailableBillingProduct(Callback<> didFinish) override { didFinish(); }
  bool HasBillingProduct() const override { return true; }
  void RegisterCallbacks(BuyProductCompletion, BuyProductCompletion) override {}
  void UnregisterCallbacks(const BuyProductCompletion&, const BuyProductCompletion&) override {}

 private:
  bool _didVerifyReceipt = false;
};

}  // namespace

std::unique_ptr<IIAPMonetisation> IIAPMonetisation::OfDevice() {
  return ChooseService<IIAPMonetisation, IAPMonetisationDefault, NullIAPMonetisation>();
}

std::string Utils::CurrencyCode() {
  const auto settings = IAPSettings::Instance();
  if (!settings || settings->GemPacks().empty()) return "";
  const auto product = IAPMonetisation::Instance().GetBillingProduct(settings->GemPacks()[0].IAPProductID());
  return product ? product->CurrencyCode : "";
}

#include "game/profile/iap_monetisation.h"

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

  Callback<const std::vector<StoreTransaction>&> onIncompletePurchaseFinished;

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

  bool PurchaseProduct(const Product& product, Callback<bool> onPurchasedProduct,
                       Callback<bool> onPurchaseVerified) override {
    if (!product) return false;
    _onPurchasedProduct = std::move(onPurchasedProduct);
    _onPurchaseVerified = std::move(onPurchaseVerified);
    _isPurchasingProduct = true;
    _purchaseState = State::Purchasing;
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
  enum class State { Purchasing, Purchased, Verified, None };

  void OnProducts(const IStoreBilling::Products& products, std::string error) {
    _inRequestingBillingProduct = false;
    _availableProducts = error.empty() ? products : IStoreBilling::Products();
    std::exchange(_didFinishRequestForBillingProducts, {})();
  }

  void OnPurchaseFinished(const StoreTransaction* transaction) {
    if (_purchaseState != State::Purchasing) {
      _purchaseState = State::None;
      return;
    }
    _purchaseState = State::Purchased;
    const bool isPurchased = transaction && transaction->state == StoreTransaction::State::Purchased;
    if (!isPurchased) _isPurchasingProduct = _didVerifyReceipt = false;
    _onPurchasedProduct(isPurchased);
  }

  // Only a false receipt is told.
  void OnVerificationFinished(const StoreTransaction* transaction) {
    _purchaseState = State::None;
    if (std::exchange(_didVerifyReceipt, true)) return;
    if (transaction && transaction->verification == StoreTransaction::Verification::Failed) _onPurchaseVerified(false);
  }

  IStoreBilling::Products _availableProducts;
  Callback<bool> _onPurchasedProduct, _onPurchaseVerified;
  Callback<> _didFinishRequestForBillingProducts;
  bool _inRequestingBillingProduct = false, _isPurchasingProduct = false, _didVerifyReceipt = false;
  State _purchaseState = State::None;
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

// A store without payments: everything is free, but each product is sold only once a day.
#include <cmath>

#include "engine/device/preferences.h"
#include "engine/device/texts.h"
#include "engine/object/app.h"
#include "game/core/string_library.h"
#include "game/core/utils.h"
#include "game/profile/local_time.h"
#include "game/profile/services/service_settings.h"
#include "game/profile/services/store_billing.h"

namespace {

std::string KeyOf(const std::string& product) { return "SOLD_" + product; }
constexpr double Day = 24 * 3600;

class FreeStore : public IStoreBilling, public Referable {
 public:
  FreeStore() { App::Current().Part<Texts>().onLanguageChanged.Add(this, &FreeStore::WritePrices); }

  void RequestProducts(const std::vector<std::string>& identifiers) override {
    AnswerLater(this, [this, identifiers] {
      _products.clear();
      for (auto& each : identifiers) {
        _products.push_back(
            std::make_shared<IBillingProduct>(IBillingProduct{.ProductIdentifier = each, .IsGift = true}));
      }
      WritePrices();
      onProducts({_products.begin(), _products.end()}, "");
    });
  }
  void Buy(const IBillingProduct& product) override {
    AnswerLater(this, [this, transaction = StoreTransaction{product.ProductIdentifier}]() mutable {
      const std::string& id = transaction.productIdentifier;
      if (SellsNow(id)) {
        // No Flush here: this must be saved together with what the callback grants.
        const auto today = static_cast<int64_t>(std::floor(Utils::CurrentTime() / Day));
        App::Current().Part<Preferences>().SetInt(KeyOf(id), today);
      } else {
        transaction.state = StoreTransaction::State::Failed;
      }
      onPurchaseFinished(&transaction);
      onVerificationFinished(&transaction);
    });
  }
  bool SellsNow(const std::string& id) const override {
    return IsNewDay(Day * App::Current().Part<Preferences>().GetInt(KeyOf(id), -1), Utils::CurrentTime());
  }

 private:
  void WritePrices() {
    for (auto& product : _products) product->LocalizedPrice = StringLibrary::GetString("price_nothing");
  }
  std::vector<std::shared_ptr<IBillingProduct>> _products;
};

}  // namespace

std::unique_ptr<IStoreBilling> IStoreBilling::OfDevice() { return ChooseService<IStoreBilling, FreeStore>(); }

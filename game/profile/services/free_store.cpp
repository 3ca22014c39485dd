// Nobody can pay this copy of the game, so everything costs nothing and is sold at once.
#include "engine/object/app.h"
#include "game/core/string_library.h"
#include "game/profile/services/service_settings.h"
#include "game/profile/services/store_billing.h"

namespace {

class FreeStore : public IStoreBilling, public Referable {
 public:
  void RequestProducts(const std::vector<std::string>& identifiers) override {
    AnswerLater(this, [this, identifiers] {
      Products products;
      const std::string price = StringLibrary::GetString("price_nothing");
      for (auto& each : identifiers) {
        products.push_back(std::make_shared<IBillingProduct>(IBillingProduct{each, price}));
      }
      onProducts(products, "");
    });
  }
  void Buy(const IBillingProduct& product) override {
    AnswerLater(this, [this, transaction = StoreTransaction{product.ProductIdentifier}] {
      onPurchaseFinished(&transaction);
      onVerificationFinished(&transaction);
    });
  }
};

}  // namespace

std::unique_ptr<IStoreBilling> IStoreBilling::OfDevice() { return ChooseService<IStoreBilling, FreeStore>(); }

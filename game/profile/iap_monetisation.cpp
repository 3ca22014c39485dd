#include "game/profile/iap_monetisation.h"

#include "engine/object/app.h"

namespace {

// The devices that we run on have no store.
class NoStore : public IIAPMonetisation {
 public:
  const IBillingProduct* GetBillingProduct(std::string_view) const override { return nullptr; }
};

PerApp<std::unique_ptr<IIAPMonetisation>> _instance;

}  // namespace

IIAPMonetisation& IAPMonetisation::Instance() {
  if (!*_instance) *_instance = std::make_unique<NoStore>();
  return **_instance;
}

void IAPMonetisation::Use(std::unique_ptr<IIAPMonetisation> store) { *_instance = std::move(store); }

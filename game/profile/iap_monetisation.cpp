#include "game/profile/iap_monetisation.h"

#include "engine/object/app.h"
#include "game/profile/iap_settings.h"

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

std::string Utils::CurrencyCode() {
  auto settings = IAPSettings::Instance();
  if (!settings || settings->GemPacks().empty()) return "";
  auto* product = IAPMonetisation::Instance().GetBillingProduct(settings->GemPacks()[0].IAPProductID);
  return product ? product->CurrencyCode() : "";
}

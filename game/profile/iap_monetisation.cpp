#include "game/profile/iap_monetisation.h"

#include "game/profile/iap_settings.h"

namespace {

// The devices that we run on have no store.
class NoStore : public IIAPMonetisation {
 public:
  const IBillingProduct* GetBillingProduct(std::string_view) const override { return nullptr; }
};

}  // namespace

std::unique_ptr<IIAPMonetisation> IIAPMonetisation::OfDevice() { return std::make_unique<NoStore>(); }

std::string Utils::CurrencyCode() {
  auto settings = IAPSettings::Instance();
  if (!settings || settings->GemPacks().empty()) return "";
  auto* product = IAPMonetisation::Instance().GetBillingProduct(settings->GemPacks()[0].IAPProductID);
  return product ? product->CurrencyCode() : "";
}

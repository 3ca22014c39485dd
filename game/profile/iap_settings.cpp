#include "game/profile/iap_settings.h"

#include "engine/object/describe.h"

REGISTER_TYPE(IAPSettings)

void GemPack::Describe(Description& d) {
  d.Field("IAPProductID", &GemPack::IAPProductID)
      .Field("gem", &GemPack::gem)
      .Field("gemParticle", &GemPack::gemParticle);
}
void IAPSettings::Describe(Description& d) { d.Settings<IAPSettings>().Field("_gemPacks", &IAPSettings::_gemPacks); }

std::vector<std::string> IAPSettings::ProductIDs() const {
  std::vector<std::string> identifiers;
  for (const GemPack& pack : _gemPacks) identifiers.push_back(pack.IAPProductID);
  return identifiers;
}

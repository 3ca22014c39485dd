#include "game/profile/iap_settings.h"

#include "engine/object/describe.h"

REGISTER_TYPE(IAPSettings)

void IAPSettings::GemPack::Describe(Description& d) { d.Field("IAPProductID", &GemPack::IAPProductID); }
void IAPSettings::Describe(Description& d) { d.Settings<IAPSettings>().Field("_gemPacks", &IAPSettings::_gemPacks); }

#include "game/match/private_match/private_match_settings.h"

#include "engine/object/describe.h"

REGISTER_TYPE(PrivateMatchSettings)

void PrivateMatchSettings::Describe(Description& d) { d.Settings<PrivateMatchSettings>(); }

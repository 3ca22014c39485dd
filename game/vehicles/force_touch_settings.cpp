#include "game/vehicles/force_touch_settings.h"

#include "engine/object/describe.h"

REGISTER_TYPE(ForceTouchSettings)

void ForceTouchSettings::Describe(Description& d) {
  using S = ForceTouchSettings;
  FIELDS(d, S, _touchIndicatorOffset, _touchIndicatorRotation, _touchIndicatorScale, _touchRingMesh,
         _touchRingMaterial);
}

#include "game/vehicles/force_touch_settings.h"

#include "engine/object/describe.h"

REGISTER_TYPE(ForceTouchSettings)

void ForceTouchSettings::Describe(Description& d) {
  using S = ForceTouchSettings;
  d.Field("_touchIndicatorOffset", &S::_touchIndicatorOffset)
      .Field("_touchIndicatorRotation", &S::_touchIndicatorRotation)
      .Field("_touchIndicatorScale", &S::_touchIndicatorScale)
      .Field("_touchRingMesh", &S::_touchRingMesh)
      .Field("_touchRingMaterial", &S::_touchRingMaterial);
}

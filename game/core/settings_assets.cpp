// Descriptions of the small settings assets, which have no code of their own.
#include "engine/object/describe.h"
#include "game/core/ai_collection.h"
#include "game/core/force_touch_settings.h"

REGISTER_TYPE(AICollection)
REGISTER_TYPE(ForceTouchSettings)

void AICollection::Describe(Description& d) { d.Field("_aiLibraries", &AICollection::_aiLibraries); }

void ForceTouchSettings::Describe(Description& d) {
  using S = ForceTouchSettings;
  d.Field("_touchIndicatorOffset", &S::_touchIndicatorOffset)
      .Field("_touchIndicatorRotation", &S::_touchIndicatorRotation)
      .Field("_touchIndicatorScale", &S::_touchIndicatorScale)
      .Field("_touchRingMesh", &S::_touchRingMesh)
      .Field("_touchRingMaterial", &S::_touchRingMaterial);
}

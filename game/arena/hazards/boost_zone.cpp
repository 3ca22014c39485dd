#include "game/arena/hazards/boost_zone.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "game/core/space_utils.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(BoostZone)

void BoostZone::Describe(Description& d) { FIELDS(d, BoostZone, _boostAmount, _minBoostRange); }

void BoostZone::OnCreate() { _forward = VectorExtensions::GetXZ(GetTransform().Forward()); }

void BoostZone::OnTriggerStay(Collider& other) {
  if (Car* car = other.GetObject().FindUp<Car>()) car->DoBoost(_boostAmount, std::max(0.5f, _minBoostRange), _forward);
}

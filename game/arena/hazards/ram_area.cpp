#include "game/arena/hazards/ram_area.h"

#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "game/vehicles/car.h"
#include "game/vehicles/vehicle_settings.h"

REGISTER_TYPE(RamArea)

void RamArea::Describe(Description& d) {
  d.Field("_totalRamNeeded", &RamArea::_totalRamNeeded)
      .Field("_velocityThreshold", &RamArea::_velocityThreshold)
      .Field("_massThreshold", &RamArea::_massThreshold)
      .Field("_onRam", &RamArea::_onRam)
      .Field("_onRamRequirementMeet", &RamArea::_onRamRequirementMeet)
      .Operation("Reset", &RamArea::Reset);
}

void RamArea::OnTriggerBegin(Collider& other) {
  const Car* car = other.GetObject().FindUp<Car>();
  if (!car || car->Velocity() < _velocityThreshold) return;
  if (car->SettingsModifier().VehicleMassTag() < _massThreshold) return;
  _onRam();
  if (++_ramPerformed == _totalRamNeeded) _onRamRequirementMeet();
}

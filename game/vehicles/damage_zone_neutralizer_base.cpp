#include "game/vehicles/damage_zone_neutralizer_base.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(DamageZoneNeutralizerBase)

void DamageZoneNeutralizerBase::Describe(Description& d) {
  FIELDS(d, DamageZoneNeutralizerBase, _neutralizePowerupTypes, _extinguishTime, _neutralizeDamageZoneEvent);
}

bool DamageZoneNeutralizerBase::CanNeutralize(PowerupType type) const {
  return std::find(_neutralizePowerupTypes.begin(), _neutralizePowerupTypes.end(), type) !=
         _neutralizePowerupTypes.end();
}

bool DamageZoneNeutralizerBase::IsVehicleCandidateVictim(const Car* car) const {
  return car && car->HasPowerup() && CanNeutralize(car->CurrentPowerUpType()) &&
         car->CurrentPowerupState() == PowerupState::Active;
}

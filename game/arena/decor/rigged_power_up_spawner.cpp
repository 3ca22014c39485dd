#include "game/arena/decor/rigged_power_up_spawner.h"

#include "engine/object/describe.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(RiggedPowerUpSpawner)

void RiggedPowerUpSpawner::Describe(Description& d) {
  PowerUpSpawner::Describe(d);
  FIELDS(d, RiggedPowerUpSpawner, _spawnedType);
}

PowerupType RiggedPowerUpSpawner::SetupPowerup(Car& car) {
  if (car.IsLocalPlayer() && _spawnedType != PowerupType::None) return _spawnedType;
  return PowerUpSpawner::SetupPowerup(car);
}

#include "game/match/tutorial/tutorial_power_up_spawner.h"

#include "engine/object/describe.h"
#include "game/match/game_manager.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(TutorialPowerUpSpawner)

void TutorialPowerUpSpawner::Describe(Description& d) {
  PowerUpSpawner::Describe(d);
  FIELDS(d, TutorialPowerUpSpawner, _powerupTypes);
}

PowerupType TutorialPowerUpSpawner::SetupPowerup(Car& car) {
  if (!car.IsLocalPlayer() || _powerupTypes.empty()) return PowerUpSpawner::SetupPowerup(car);
  return _powerupTypes[car.GameManager()->PowerupsCollected % _powerupTypes.size()];
}

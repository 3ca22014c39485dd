// A box that always gives the local player the same power-up.
#pragma once

#include "game/powerups/power_up_spawner.h"

class RiggedPowerUpSpawner : public PowerUpSpawner {
 public:
  static void Describe(Description& d);
  PowerupType SetupPowerup(Car& car) override;

 private:
  PowerupType _spawnedType = PowerupType::None;
};

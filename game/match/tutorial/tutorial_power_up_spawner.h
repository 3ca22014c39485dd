// A power-up box of the tutorial: the player gets its kinds of power-ups in turn.
#pragma once

#include "game/powerups/power_up_spawner.h"

class TutorialPowerUpSpawner final : public PowerUpSpawner {
 public:
  static void Describe(Description& d);
  PowerupType SetupPowerup(Car& car) override;

 private:
  std::vector<PowerupType> _powerupTypes;
};

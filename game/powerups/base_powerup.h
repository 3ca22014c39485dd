// What a vehicle holds and fires.
#pragma once

#include "game/core/powerup_type.h"

class BasePowerup {
 public:
  using Type = PowerupType;
};

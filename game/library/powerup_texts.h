// What the player reads of power-ups.
#pragma once

#include <string>
#include <vector>

#include "game/core/powerup_type.h"

namespace PowerUpStringUtils {
std::string GetUnlocalisedKey(PowerupType type);  // "powerup_type_railgun"
std::string GetName(PowerupType type);
std::string GetDescription(PowerupType type);
}  // namespace PowerUpStringUtils

// Of one level, from 0.
namespace PowerUpDescriptions {
// The text "power_12_lvl_0_des" where there is one, else what is true of all levels.
std::string GetPowerUpDescription(PowerupType type, int level);
std::vector<std::string> GetPowerUpModifiers(PowerupType type, int level);  // a line for each
}  // namespace PowerUpDescriptions

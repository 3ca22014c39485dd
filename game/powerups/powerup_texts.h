// What the player reads of power-ups, and the keys of those texts.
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
std::string GetDescriptionKey(PowerupType type, int level);  // "power_12_lvl_0_des"
std::string GetModifierKey(PowerupType type, int level, int modifier);
std::string GetPowerUpDescription(PowerupType type, int level);
std::vector<std::string> GetPowerUpModifiers(PowerupType type, int level);  // what is better than at the last level
}  // namespace PowerUpDescriptions

#include "game/powerups/powerup_texts.h"

#include <algorithm>

#include "game/core/string_library.h"

std::string PowerUpStringUtils::GetUnlocalisedKey(PowerupType type) {
  std::string word = type == PowerupType::TurretGroup ? "turret_group" : NameOf(type);
  std::transform(word.begin(), word.end(), word.begin(), [](unsigned char letter) { return std::tolower(letter); });
  return "powerup_type_" + word;
}

std::string PowerUpStringUtils::GetName(PowerupType type) {
  return StringLibrary::GetString(GetUnlocalisedKey(type) + "_name");
}

std::string PowerUpStringUtils::GetDescription(PowerupType type) {
  return StringLibrary::GetString(GetUnlocalisedKey(type) + "_description");
}

namespace {

std::string KeyOfLevel(PowerupType type, int level) {
  return "power_" + std::to_string(static_cast<int>(type)) + "_lvl_" + std::to_string(level);
}

}  // namespace

std::string PowerUpDescriptions::GetDescriptionKey(PowerupType type, int level) {
  return KeyOfLevel(type, level) + "_des";
}

std::string PowerUpDescriptions::GetModifierKey(PowerupType type, int level, int modifier) {
  return KeyOfLevel(type, level) + "_mod_" + std::to_string(modifier);
}

std::string PowerUpDescriptions::GetPowerUpDescription(PowerupType type, int level) {
  return StringLibrary::GetString(GetDescriptionKey(type, level));
}

// As many as there are texts.
std::vector<std::string> PowerUpDescriptions::GetPowerUpModifiers(PowerupType type, int level) {
  std::vector<std::string> lines;
  for (;;) {
    std::string line = StringLibrary::GetString(GetModifierKey(type, level, static_cast<int>(lines.size())));
    if (line.empty()) return lines;
    lines.push_back(std::move(line));
  }
}

// Prizes of one prestige level. The player has them already when they are shown.
#pragma once

#include <string>

#include "game/library/leveled_powerup.h"
#include "game/library/skin_library.h"

struct VehicleDefinition;

struct LevelPrizes {
  int level = 0;               // from 0
  int currentlyOwnedGems = 0;  // balance before the gems of this level
  int numGems = 0;
  Ref<LeveledPowerup> powerup;  // may be null
  int powerupLevel = 0;         // from 0; 0 means that it is new
  const SkinLibrary::Skin* skin = nullptr;
  const VehicleDefinition* vehicle = nullptr;
  std::string vehicleName;  // kept after the vehicle was shown

  std::string ToString() const;
};

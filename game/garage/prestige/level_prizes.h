// What one prestige level has brought. It is the player's already when this is shown.
#pragma once

#include <string>

#include "game/library/leveled_powerup.h"
#include "game/library/skin_library.h"

struct VehicleDefinition;

struct LevelPrizes {
  int level = 0;               // from 0
  int currentlyOwnedGems = 0;  // as the counter shows them before this level's are added
  int numGems = 0;
  Ref<LeveledPowerup> powerup;  // none
  int powerupLevel = 0;         // from 0: then it is a new one
  const SkinLibrary::Skin* skin = nullptr;
  const VehicleDefinition* vehicle = nullptr;
  std::string vehicleName;  // stays when the vehicle has been shown

  std::string ToString() const;
};

// What one prestige level has brought. It is the player's already when this is shown.
#pragma once

#include "game/library/skin_library.h"

struct VehicleDefinition;

struct LevelPrizes {
  int level = 0;  // from 0
  int numGems = 0;
  const SkinLibrary::Skin* skin = nullptr;  // none
  const VehicleDefinition* vehicle = nullptr;
};

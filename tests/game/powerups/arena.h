// A plain with everything that power-ups need, on one peer or several.
#pragma once

#include <string>

#include "game/core/powerup_type.h"
#include "game/powerups/base_powerup.h"
#include "tests/game/vehicles/cars.h"
#include "tests/support/app_test.h"

// Like MakePlain, but the game manager runs and shots work. Creates boxes at these positions.
void MakeArena(App& app, const std::vector<Vector3>& boxes = {});

Car& Standing(App& app, const Vector3& position = {}, float yaw = 0);  // moves only if it is pushed

// Gives the power-up as a box does.
BasePowerup& Give(Car& car, PowerupType type, int level = 1, int modifierConfiguration = 0);
// Gives a power-up from the text of a template.
BasePowerup& Give(Car& car, const std::string& written, PowerupType type = PowerupType::Boost, int level = 1,
                  int modifierConfiguration = 0);

// A plain with all that a match needs for power-ups, on one peer or on several.
#pragma once

#include <string>

#include "game/core/powerup_type.h"
#include "game/powerups/base_powerup.h"
#include "tests/game/vehicles/cars.h"
#include "tests/support/app_test.h"

// As MakePlain, but the game manager runs and shots are told of. Boxes stand at those places.
void MakeArena(App& app, const std::vector<Vector3>& boxes = {});

Car& Standing(App& app, const Vector3& position = {}, float yaw = 0);  // that only moves when it is pushed

// As out of a box.
BasePowerup& Give(Car& car, PowerupType type, int level = 1, int modifierConfiguration = 0);
// What a test writes in place of a template.
BasePowerup& Give(Car& car, const std::string& written, PowerupType type = PowerupType::Boost, int level = 1,
                  int modifierConfiguration = 0);

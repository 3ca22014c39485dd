// Creates the power-ups that vehicles pick up.
#pragma once

#include "engine/math/quaternion.h"
#include "engine/math/vector.h"
#include "game/core/powerup_type.h"

class BasePowerup;
class QueuedPowerup;

namespace PowerUpPool {

// Returns null if there is no such type or level. Levels count from 0.
BasePowerup* FetchPowerup(PowerupType powerUpType, int level);
QueuedPowerup* FetchQueuedPowerUpBox(const Vector3& position, const Quaternion& rotation);

}  // namespace PowerUpPool

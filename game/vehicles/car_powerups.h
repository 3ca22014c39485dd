// The power-up that a car holds, and the one that waits behind it in a box.
#pragma once

#include "engine/object/ref.h"
#include "game/core/powerup_type.h"

class BasePowerup;
class Car;
class QueuedPowerup;

class CarPowerups {
 public:
  explicit CarPowerups(Car& car) : _car(car) {}

  void Create(PowerupType type, int level, int modifierConfiguration);
  void Queue(PowerupType type);
  void Clear();

  Ref<BasePowerup> held;
  PowerupType type = PowerupType::None;  // as other peers are told
  int modifierConfiguration = 0;
  PowerupType Queued() const { return _queued; }

 private:
  Car& _car;
  PowerupType _queued = PowerupType::None;
  Ref<QueuedPowerup> _box;
};

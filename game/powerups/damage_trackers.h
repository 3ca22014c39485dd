// The cars in a fire, and the time since each was last hurt. Each peer tracks the cars that it controls.
#pragma once

#include <vector>

#include "engine/object/ref.h"
#include "game/core/powerup_type.h"

class Car;
class Collider;

class DamageTrackers {
 public:
  // Pass the car's collider. A car may be in several parts of one fire.
  void Enter(const Collider& collider, float secondsSinceDamage);
  void Leave(const Collider& collider);
  void Clear() { _trackers.clear(); }

  // Call in each frame. Dead and hidden cars are removed.
  void Hurt(float interval, int damage, int dealerViewID, PowerupType powerupType);

 private:
  struct Tracker {
    Ref<Car> car;
    float damageTimer;
    int touches = 1;
  };
  std::vector<Tracker>::iterator Find(const Car& car);

  std::vector<Tracker> _trackers;
};

// Who stands in a fire, and how long ago each was hurt. Every peer counts the cars that it controls.
#pragma once

#include <vector>

#include "engine/object/ref.h"
#include "game/core/powerup_type.h"

class Car;
class Collider;

class DamageTrackers {
 public:
  // Whose collider it is. A car may be in several parts of one fire.
  void Enter(const Collider& collider, float secondsSinceDamage);
  void Leave(const Collider& collider);
  void Clear() { _trackers.clear(); }

  // In each frame. Who is dead or out of sight is hurt no more.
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

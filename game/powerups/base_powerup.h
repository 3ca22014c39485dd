// What a vehicle holds and fires.
#pragma once

#include "engine/object/component.h"
#include "game/core/powerup_type.h"
#include "game/powerups/powerup_state.h"
#include "game/vehicles/car_types.h"

class Car;

class BasePowerup : public Component {
 public:
  using Type = PowerupType;
  using State = ::PowerupState;
  enum class Trigger { Run, Disable, None };

  // What the car that holds it calls.
  virtual void Init(Car& owner, int weaponLevel, Type powerupType, int modifierConfiguration) = 0;
  virtual void UpdateState(Trigger trigger) = 0;
  virtual void UpdateState(State newState) = 0;  // that of the owner's, on another peer
  virtual State PowerupState() const = 0;
  virtual void OnCollision(bool /*isDamageCollision*/, const Vector3& /*relativeVelocity*/) {}
  virtual void OnWillDestroy(DamageContext) {}  // of the car
  virtual void ReturnToPool() = 0;              // also takes it from the car
};

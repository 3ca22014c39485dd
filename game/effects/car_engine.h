// Computes the pitch of the player's engine from the car's motion, gear by gear.
#pragma once

#include "engine/math/vector.h"
#include "engine/object/ref.h"

class AbstractVehicleController;
class Car;
class Transform;

class CarEngine {
 public:
  explicit CarEngine(AbstractVehicleController& controller);

  // Call in each frame with the previous position minus the present one.
  void Update(const Vector3& deltaPos);
  void CleanUp();

  float TurnPitchModifier() const { return _turnPitchModifier; }
  void SetTurnPitchModifier(float drop) { _turnPitchModifier = drop; }

 private:
  Ref<Car> Vehicle;
  Ref<Transform> VehicleTransform;
  bool _goingForward = true;
  float _upPitchTime = 0;        // the gear, plus the progress through it
  float _downPitchTime = 0;      // seconds since it last drove forward, up to 1
  float _enginePitch;            // smoothed
  float _turnPitchModifier = 0;  // present drop of the pitch by steering
};

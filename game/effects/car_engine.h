// Turns the motion of the player's own car into the pitch of its engine, gear by gear.
#pragma once

#include "engine/math/vector.h"
#include "engine/object/ref.h"

class AbstractVehicleController;
class Car;
class Transform;

class CarEngine {
 public:
  explicit CarEngine(AbstractVehicleController& controller);

  // In each frame, with the car's last position minus its present one.
  void Update(const Vector3& deltaPos);
  void CleanUp();

  float TurnPitchModifier() const { return _turnPitchModifier; }
  void SetTurnPitchModifier(float drop) { _turnPitchModifier = drop; }

 private:
  Ref<Car> Vehicle;
  Ref<Transform> VehicleTransform;
  bool _goingForward = true;
  float _upPitchTime = 0;        // the gear, and how far through it
  float _downPitchTime = 0;      // seconds since it drove forward, up to 1
  float _enginePitch;            // smoothed
  float _turnPitchModifier = 0;  // by how much steering lowers the pitch now
};

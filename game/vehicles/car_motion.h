// Arcade driving model: a few plain forces in each physics step instead of a tyre simulation. The wheels are spheres
// that cast rays to the ground; the visible ones only follow (car_lean.h).
#pragma once

#include <optional>
#include <vector>

#include "engine/content/layers.h"
#include "engine/math/vector.h"
#include "engine/object/ref.h"
#include "game/vehicles/car_leap.h"

class Car;
class SphereCollider;
class Transform;

class CarMotion {
 public:
  explicit CarMotion(Car& car) : _car(car), _leap(car) {}

  void FindWheels();
  void Reset();
  void UpdateGroundedWheels();  // one wheel for each call, in turn
  void Accelerate();            // one step of driving
  void TurnWheelsAlong();       // for copies of remote cars, in each step
  void ReportSkidding();        // to the AudioManager

  float MaxVelocity() const;
  void SetMaxVelocityMultipler(float multiplier);

  float steerAmount = 0;
  float reverse = 0;
  float currentMaxVelocity = 0;
  bool wheelsGrounded = false;
  bool killForwardForce = false, killLateralForce = false;
  Vector3 lastVelocity;  // before the last step

 private:
  struct Wheel {
    Ref<SphereCollider> collider;
    bool isFront = false;
    Vector3 centre;  // in the car's space
    float radius = 0;
    bool isDown = false;
    Vector3 ground;  // normal of the ground that it touched last
  };
  struct Moment;
  float DriveForce(const Moment& now, float forwardSpeed);
  void Drive(const Moment& now, const Vector3& push);
  void Steer(const Moment& now, float force, float forwardSpeed);
  void Grip(const Moment& now);
  void KeepUpright(const Moment& now);
  void AddWheels(const std::vector<Ref<Transform>>& wheels, bool areFront);
  std::optional<Vector3> GroundBelow() const;
  bool IsHung() const;
  bool FrontWheelsDown() const;

  Car& _car;
  std::vector<Wheel> _wheels;  // the front ones first
  size_t _nextWheel = 0;
  LayerMask _ground;
  float _minLevel = 0;  // on steeper slopes the car has no drive
  float _maxVelocityMultipler = 1;
  CarLeap _leap;
};

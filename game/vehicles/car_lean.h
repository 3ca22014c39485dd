// Cosmetic suspension: the body leans on springs, and the wheels bounce, steer and roll. Does not affect how the car
// drives.
#pragma once

#include <vector>

#include "engine/math/quaternion.h"
#include "engine/math/vector.h"
#include "engine/object/ref.h"

class Car;
class Transform;

class CarLean {
 public:
  explicit CarLean(Car& car) : _car(car) {}

  void Remember();  // stores the wheels' poses at rest
  void OnStep();
  void OnFrame();
  void Kick(const Vector2& kickBack) { _kickBack += kickBack / 2.5f; }

 private:
  // Damped spring that reacts to changes of the force; the effect of a steady force fades.
  struct Spring {
    void Follow(float target);
    float force = 0, angle = 0, velocity = 0;
  };
  struct Wheel {
    Ref<Transform> model;
    bool isFront = false;
    Vector3 position;  // at rest
    Quaternion rotation;
    float height = 0;  // in world space, in the last step
  };
  void Lean();
  void Bounce();

  Car& _car;
  Spring _lateral, _forward;
  Vector2 _kickBack;
  std::vector<Wheel> _wheels;
  float _frontOffset = 0, _rearOffset = 0;  // of the wheels, up and down
  float _wheelAngle = 0;                    // degrees
};

// What makes a car look heavy and alive and changes nothing of how it drives: the body leans on springs, the wheels
// bounce, steer and roll.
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

  void Remember();  // how everything stands in the template
  void OnStep();
  void OnFrame();
  void Kick(const Vector2& kickBack) { _kickBack += kickBack / 2.5f; }

 private:
  // Answers to changes of the force; a steady one it gets used to.
  struct Spring {
    void Follow(float target);
    float force = 0, angle = 0, velocity = 0;
  };
  struct Wheel {
    Ref<Transform> model;
    bool isFront = false;
    Vector3 position;  // at rest
    Quaternion rotation;
    float height = 0;  // in the last step, in the world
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

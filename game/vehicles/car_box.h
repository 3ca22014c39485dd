// The box around a car's colliders, in the car's own space.
#pragma once

#include "engine/math/box.h"
#include "engine/object/ref.h"
#include "game/core/obb.h"

class Car;
class SceneObject;
class Transform;

class CarBox {
 public:
  explicit CarBox(Car& car) : _car(car) {}

  void Measure(const Transform* physicsBody);
  // Creates a kinematic collider that pushes loose things and plays their sounds.
  void GenerateDebrisCollider();
  void OnFrame();

  const Box& Bounds() const { return _bounds; }
  float LowestPoint() const;
  Vector3 ClosestPoint(const Vector3& point, bool precise) const;
  bool IsWithin(float distance, const Vector3& point, bool precise) const;
  OBB At(const Vector3& position, const Quaternion& rotation) const;  // of a car in that place

 private:
  Car& _car;
  Box _bounds;
  float _reach = 0;  // radius around the car's position that contains the box
  Ref<SceneObject> _debrisCollider;
  double _nextLook = 0;  // game time of the next check for loose things
};

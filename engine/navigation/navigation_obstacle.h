// A box of ground that can be shut for pathfinding, such as a bridge whose deck is gone. It is shut while this
// component is enabled and its object active. Navigation meshes of the same scene find it when they are built, and
// ignore later movements.
#pragma once

#include "engine/math/vector.h"
#include "engine/object/component.h"

class NavigationObstacle final : public Component {
 public:
  static void Describe(Description& d);

  const Vector3& Centre() const { return _centre; }
  const Vector3& Size() const { return _size; }

  void OnEnable() override;
  void OnDisable() override;

 private:
  Vector3 _centre;  // in the object's space
  Vector3 _size{1, 1, 1};
};

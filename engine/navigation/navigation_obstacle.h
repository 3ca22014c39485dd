// A box of ground that can be shut to those who find their ways on the navigation mesh: a bridge whose deck is gone. It
// is shut while this component and its object are switched on. Known to meshes of the same scene that are built later
// or together with it; it stays where it was then.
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

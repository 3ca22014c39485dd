// Put on a button over a match: the arrows at the screen's edge avoid it, since a finger would hide them there.
#pragma once

#include "engine/math/vector.h"
#include "engine/object/component.h"

class Description;

class ArrowObstacle : public Component {
 public:
  static void Describe(Description& d);

  // Moves the place of an arrow towards the middle of the screen until it is clear of all obstacles. Coordinates from 0
  // to 1.
  static Vector3 StopBefore(Vector3 place);

  void OnEnable() override;
  void OnDisable() override;
  void OnLateFrame() override;

 private:
  Vector3 Stop(const Vector3& place) const;
  Vector3 _from, _to;  // corners of the forbidden area
};

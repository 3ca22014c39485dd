// On a button of a screen: the arrows at the screen's edge keep clear of it, where a finger would hide them.
#pragma once

#include "engine/math/vector.h"
#include "engine/object/component.h"

class Description;

class ArrowObstacle : public Component {
 public:
  static void Describe(Description& d);

  // Where on the screen, 0 to 1, an arrow stops that comes from the middle and wants to go there.
  static Vector3 StopBefore(Vector3 place);

  void OnEnable() override;
  void OnDisable() override;
  void OnLateFrame() override;

 private:
  Vector3 Stop(const Vector3& place) const;
  Vector3 _from, _to;  // the corners of where no arrow may stand
};

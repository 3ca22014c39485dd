// What is left of a triangle when it is cut off at the faces of a decal's box.
#pragma once

#include <vector>

#include "engine/math/vector.h"

struct DecalPlane {
  Vector3 normal;  // out of what is kept
  float distance;
};

struct DecalPolygon {
  std::vector<Vector3> vertices;  // none: nothing is left

  DecalPolygon ClipPolygon(const DecalPlane& plane) const;
};

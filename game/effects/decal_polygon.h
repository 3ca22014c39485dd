// A triangle clipped to a decal's box.
#pragma once

#include <vector>

#include "engine/math/vector.h"

struct DecalPlane {
  Vector3 normal;  // points out of the part that is kept
  float distance;
};

struct DecalPolygon {
  std::vector<Vector3> vertices;  // empty: nothing is left

  DecalPolygon ClipPolygon(const DecalPlane& plane) const;
};

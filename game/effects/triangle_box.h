// Overlap test of a triangle and an axis-aligned box. Touching counts as overlapping.
#pragma once

#include <vector>

#include "engine/math/box.h"

namespace TriAABBOverlap {

struct Triangle {
  Vector3 vertA, vertB, vertC;
  Vector3 normal;
};

// Two-level hierarchy that rules out most triangles early: groups have bounds, leaves a triangle.
struct BoundHierarchy {
  Box bound;
  std::vector<BoundHierarchy> subBounds;
  Triangle triList;
};

bool Check(const Box& box, const Triangle& triangle);

}  // namespace TriAABBOverlap

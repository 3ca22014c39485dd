// Whether a triangle and a box along the world's axes meet; what only touches does.
#pragma once

#include <vector>

#include "engine/math/box.h"

namespace TriAABBOverlap {

struct Triangle {
  Vector3 vertA, vertB, vertC;
  Vector3 normal;
};

// Triangles in groups, so that most need not be looked at: the groups have bounds, and each leaf a triangle.
struct BoundHierarchy {
  Box bound;
  std::vector<BoundHierarchy> subBounds;
  Triangle triList;
};

bool Check(const Box& box, const Triangle& triangle);

}  // namespace TriAABBOverlap

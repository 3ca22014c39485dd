// Finds where a walker can stand and go on a set of solids. The result is what WalkableGround is made from.
#pragma once

#include <span>
#include <vector>

#include "engine/math/box.h"
#include "engine/physics/convex_shape.h"

struct Walker {
  float radius = 1;
  float height = 1.5f;
  float step = 0.3f;  // the highest that it climbs without a ramp
  float slope = 35;   // the steepest, in degrees
};

// Ground of a kind of its own. Kinds go from 1 to 15; all other ground is of kind 0.
struct GroundKind {
  Box box;
  int kind = 1;
};

// Empty when there is no ground.
std::vector<unsigned char> BuildGround(const Walker& walker, std::span<const ConvexShape> solids,
                                       std::span<const GroundKind> kinds);

// Finds where an agent can stand and go on a set of solids. The result is what NavMeshQuery is made from.
#pragma once

#include <span>
#include <vector>

#include "engine/math/vector.h"
#include "engine/physics/convex_shape.h"

struct NavAgent {
  float radius = 1;
  float height = 1.5f;
  float step = 0.3f;  // the highest that it climbs without a ramp
  float slope = 35;   // the steepest, in degrees
};

// Ground of a kind of its own, in a box that is turned about the upright axis. Kinds that can be asked for go from 1 to
// 15, those that can only be shut from there on; all other ground is of kind 0.
struct NavArea {
  static constexpr int MaxQueryable = 15, MaxKind = 62;
  Vector3 centre, extents;
  float yaw = 0;
  int kind = 1;
};

// Empty when there is no ground.
std::vector<unsigned char> BuildNavMesh(const NavAgent& agent, std::span<const ConvexShape> solids,
                                        std::span<const NavArea> kinds);

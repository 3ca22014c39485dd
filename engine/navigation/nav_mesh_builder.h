// Builds a navigation mesh: where an agent can stand and move on a set of solids. NavMeshQuery works on the result.
#pragma once

#include <span>
#include <vector>

#include "engine/math/vector.h"
#include "engine/physics/convex_shape.h"

struct NavAgent {
  float radius = 1;
  float height = 1.5f;
  float step = 0.3f;  // the highest step that it climbs without a ramp
  float slope = 35;   // steepest slope, in degrees
};

// Gives the ground in a box a kind of its own; all other ground has kind 0. The box is rotated by `yaw` degrees about
// the vertical axis. Queries can leave out kinds up to MaxQueryable. Higher ones can only be shut for all queries.
struct NavArea {
  static constexpr int MaxQueryable = 15, MaxKind = 62;
  Vector3 centre, extents;
  float yaw = 0;
  int kind = 1;
};

// Empty if there is no ground.
std::vector<unsigned char> BuildNavMesh(const NavAgent& agent, std::span<const ConvexShape> solids,
                                        std::span<const NavArea> kinds);

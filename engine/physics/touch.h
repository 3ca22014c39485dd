// How two convex solids lie to each other: how far apart, where they touch, when a moving one arrives.
#pragma once

#include "engine/physics/convex_shape.h"

// The widest gap between two solids along any direction: below 0 they overlap, and this is the shortest way out.
struct Gap {
  Vector3 normal;  // from the second to the first, of length 1
  float width = 0;
};
// A gap that is wider than `enough` need not be the widest.
Gap FindGap(const ConvexShape& a, const ConvexShape& b, const Vector3& shiftOfA = Vector3::Zero,
            float enough = std::numeric_limits<float>::infinity());
// Whether they have a point in common: sooner known than how deep they lie in each other.
bool Overlap(const ConvexShape& a, const ConvexShape& b);

struct ShapeTouch {
  static constexpr int MostPoints = 4;
  struct Point {
    Vector3 position;  // on the second solid
    float gap = 0;     // below 0 where they overlap
  };
  Vector3 normal;  // from the second to the first, of length 1
  Point points[MostPoints];
  int count = 0;  // 0: they are farther apart than asked
};
// The points in which two solids are no farther apart than `reach`.
ShapeTouch FindTouch(const ConvexShape& a, const ConvexShape& b, float reach);

// A ball gives way to low edges as a tyre does, and is lifted over them: the touch with one is a touch with the surface
// behind it, into which the ball has sunk a little. None for all else.
bool IsLowEdge(const ConvexShape& ball, const Vector3& shift, const ConvexShape& solid, ShapeTouch& touch);

// When a moving solid has gone so deep into another.
struct Arrival {
  float part = 1;  // of its motion, 0 to 1; 1 when it never does
  Vector3 normal;  // from the second to the first
};
Arrival Sweep(const ConvexShape& a, const Vector3& shiftOfA, const Vector3& motion, const ConvexShape& b, float depth);

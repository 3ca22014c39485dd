// Oriented bounding box, with the overlap tests of car-to-car collisions (separating axis theorem).
#pragma once

#include "engine/math/quaternion.h"
#include "engine/math/vector.h"

struct OBB {
  Vector3 position;  // centre, in the world
  Vector3 extend;    // half the size along its own axes
  Quaternion rotation;

  Vector3 WorldX() const { return rotation * Vector3::Right; }
  Vector3 WorldY() const { return rotation * Vector3::Up; }
  Vector3 WorldZ() const { return rotation * Vector3::Forward; }

  // Touching counts as overlapping.
  static bool Intersect(const OBB& obb0, const OBB& obb1);
  static bool Intersect(const OBB& obb, const Vector3& rayPosition, const Vector3& rayDirection);
  // Tells whether this box overlaps the space directly ahead of the other one, which is as long as that box.
  bool IsInFrontOf(const OBB& other) const;

  // Projects a box onto an axis. The axis need not be normalised: only comparisons matter.
  static void ComputeSpan(const Vector3& axis, const OBB& obb, float& min, float& max);
  static bool SpanOverlap(float min0, float max0, float min1, float max1) { return min0 <= max1 && max0 >= min1; }
  static bool AxisOverlap(const Vector3& axis, const OBB& obb0, const OBB& obb1);
};

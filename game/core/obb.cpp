/*
 * Tests boxes against each other and against a ray. Two boxes are projected onto 15 axes, three
 * from each box and nine cross products, and the first axis on which their spans do not meet
 * proves them apart.
 */
#include "game/core/obb.h"

#include <cmath>

void OBB::ComputeSpan(const Vector3& axis, const OBB& obb, float& min, float& max) {
  float centre = Dot(axis, obb.position);
  // The absolute values pick the corner farthest along the axis. Half sizes 1 and 2, both at 45
  // degrees to a unit axis, reach about 0.71 + 1.41 = 2.12.
  float reach = std::abs(Dot(axis, obb.WorldX())) * obb.extend.x + std::abs(Dot(axis, obb.WorldY())) * obb.extend.y +
                std::abs(Dot(axis, obb.WorldZ())) * obb.extend.z;
  min = centre - reach;
  max = centre + reach;
}

bool OBB::AxisOverlap(const Vector3& axis, const OBB& obb0, const OBB& obb1) {
  float min0, max0, min1, max1;
  ComputeSpan(axis, obb0, min0, max0);
  ComputeSpan(axis, obb1, min1, max1);
  return SpanOverlap(min0, max0, min1, max1);
}

bool OBB::Intersect(const OBB& obb0, const OBB& obb1) {
  const Vector3 axes0[] = {obb0.WorldX(), obb0.WorldY(), obb0.WorldZ()};
  const Vector3 axes1[] = {obb1.WorldX(), obb1.WorldY(), obb1.WorldZ()};
  for (const Vector3& axis : axes0) {
    if (!AxisOverlap(axis, obb0, obb1)) return false;
  }
  for (const Vector3& axis : axes1) {
    if (!AxisOverlap(axis, obb0, obb1)) return false;
  }
  // Parallel axes give a zero vector, which separates nothing.
  for (const Vector3& axis0 : axes0) {
    for (const Vector3& axis1 : axes1) {
      if (!AxisOverlap(Cross(axis0, axis1), obb0, obb1)) return false;
    }
  }
  return true;
}

bool OBB::IsInFrontOf(const OBB& other) const {
  OBB ahead = other;
  // With a half length of 2 the copy moves 4 forward and covers 2 to 6 ahead of the centre.
  ahead.position += other.WorldZ() * (other.extend.z * 2);
  return Intersect(ahead, *this);
}

bool OBB::Intersect(const OBB& obb, const Vector3& rayPosition, const Vector3& rayDirection) {
  // In the box's own frame it is centred on the origin and its sides follow the axes.
  const Quaternion toBox = Inverse(obb.rotation);
  const Vector3 d = toBox * (rayPosition - obb.position);
  const Vector3 r = toBox * rayDirection;
  const Vector3& e = obb.extend;
  // A start outside the slab that moves away or parallel can never enter it.
  auto leaves = [](float from, float direction, float half) { return std::abs(from) > half && from * direction >= 0; };
  if (leaves(d.x, r.x, e.x) || leaves(d.y, r.y, e.y) || leaves(d.z, r.z, e.z)) return false;

  // The remaining candidate axes are the ray's direction crossed with each box axis. Both sides
  // grow with the direction's length, so it need not be normalised.
  const Vector3 w = Cross(r, d);
  const Vector3 a{std::abs(r.x), std::abs(r.y), std::abs(r.z)};
  return std::abs(w.x) <= e.y * a.z + e.z * a.y && std::abs(w.y) <= e.x * a.z + e.z * a.x &&
         std::abs(w.z) <= e.x * a.y + e.y * a.x;
}

#include "engine/math/box.h"

#include <algorithm>

namespace {

Vector3 Smaller(const Vector3& a, const Vector3& b) {
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}
Vector3 Larger(const Vector3& a, const Vector3& b) {
  return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

// Compares distances from the centre, so that a corner which made the box is inside it in spite of rounding.
bool Within(const Vector3& distance, const Vector3& reach) {
  return std::fabs(distance.x) <= reach.x && std::fabs(distance.y) <= reach.y && std::fabs(distance.z) <= reach.z;
}

}  // namespace

Box Box::FromMinMax(const Vector3& min, const Vector3& max) {
  Vector3 centre = (min + max) / 2;
  return {centre, Larger(max - centre, centre - min)};
}

bool Box::Contains(const Vector3& point) const { return Within(point - centre, extents); }
bool Box::Overlaps(const Box& other) const { return Within(other.centre - centre, extents + other.extents); }
Vector3 Box::ClosestPoint(const Vector3& point) const { return Larger(Min(), Smaller(Max(), point)); }

void Box::Grow(const Vector3& point) { Grow(Box{point, {}}); }
void Box::Grow(const Box& other) { *this = FromMinMax(Smaller(Min(), other.Min()), Larger(Max(), other.Max())); }

#include "engine/math/box.h"

#include <algorithm>

namespace {

Vector3 Smaller(const Vector3& a, const Vector3& b) {
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}
Vector3 Larger(const Vector3& a, const Vector3& b) {
  return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

}  // namespace

Box Box::FromMinMax(const Vector3& min, const Vector3& max) {
  Vector3 centre = (min + max) / 2;
  return {centre, Larger(max - centre, centre - min)};
}

Vector3 Box::ClosestPoint(const Vector3& point) const { return Larger(Min(), Smaller(Max(), point)); }

void Box::Grow(const Vector3& point) { Grow(Box{point, {}}); }
void Box::Grow(const Box& other) { *this = FromMinMax(Smaller(Min(), other.Min()), Larger(Max(), other.Max())); }

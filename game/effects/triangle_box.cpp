#include "game/effects/triangle_box.h"

#include <algorithm>

namespace {

// Whether the interval of three projected corners misses the interval from -radius to radius.
bool Separates(float a, float b, float c, float radius) {
  return std::min({a, b, c}) > radius || std::max({a, b, c}) < -radius;
}

}  // namespace

// Separating axis test over 13 axes: the box's normals, the triangle's normal, and the cross products of their edges.
bool TriAABBOverlap::Check(const Box& box, const Triangle& triangle) {
  const Vector3 a = triangle.vertA - box.centre, b = triangle.vertB - box.centre, c = triangle.vertC - box.centre;
  const Vector3& h = box.extents;
  if (Separates(a.x, b.x, c.x, h.x) || Separates(a.y, b.y, c.y, h.y) || Separates(a.z, b.z, c.z, h.z)) return false;
  for (const Vector3& edge : {b - a, c - b, a - c}) {
    for (const Vector3& axis :
         {Vector3{0, edge.z, -edge.y}, Vector3{-edge.z, 0, edge.x}, Vector3{edge.y, -edge.x, 0}}) {
      const float radius = std::fabs(axis.x) * h.x + std::fabs(axis.y) * h.y + std::fabs(axis.z) * h.z;
      if (Separates(Dot(axis, a), Dot(axis, b), Dot(axis, c), radius)) return false;
    }
  }
  const Vector3& n = triangle.normal;
  const float radius = std::fabs(n.x) * h.x + std::fabs(n.y) * h.y + std::fabs(n.z) * h.z;
  return std::fabs(Dot(n, a)) <= radius;
}

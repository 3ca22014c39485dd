#include <numeric>

#include "game/core/space_utils.h"

namespace {

float Cross(const Vector2& a, const Vector2& b) { return a.x * b.y - a.y * b.x; }

// Tells whether v is an ear: a convex corner whose triangle contains none of the other points.
bool IsEar(std::span<const Vector2> points, const std::vector<int>& left, int u, int v, int w) {
  const Vector2 &a = points[left[u]], &b = points[left[v]], &c = points[left[w]];
  if (Cross(b - a, c - a) < 1.4e-45f) return false;
  for (int i = 0; i < static_cast<int>(left.size()); ++i) {
    if (i == u || i == v || i == w) continue;
    const Vector2& p = points[left[i]];
    if (Cross(c - b, p - b) >= 0 && Cross(b - a, p - a) >= 0 && Cross(a - c, p - c) >= 0) return false;
  }
  return true;
}

}  // namespace

float EarClip::Area(std::span<const Vector2> points) {
  float area = 0;
  for (size_t i = 0; i < points.size(); ++i) area += Cross(points[(i + points.size() - 1) % points.size()], points[i]);
  return area / 2;
}

std::vector<int> EarClip::Triangulate(std::span<const Vector2> points) {
  std::vector<int> triangles(points.size() * 3);
  if (points.size() < 3) return triangles;
  std::vector<int> left(points.size());
  std::iota(left.begin(), left.end(), 0);
  if (Area(points) <= 0) std::reverse(left.begin(), left.end());

  size_t filled = 0;
  int v = static_cast<int>(left.size()) - 1;
  int patience = 2 * static_cast<int>(left.size());  // gives up on polygons that cross themselves
  while (left.size() >= 3 && patience-- > 0) {
    const int count = static_cast<int>(left.size());
    const int u = v >= count ? 0 : v;
    v = u + 1 >= count ? 0 : u + 1;
    const int w = v + 1 >= count ? 0 : v + 1;
    if (!IsEar(points, left, u, v, w)) continue;
    for (int corner : {u, v, w}) triangles[filled++] = left[corner];
    left.erase(left.begin() + v);
    patience = 2 * static_cast<int>(left.size());
  }
  return triangles;
}

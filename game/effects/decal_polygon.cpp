#include "game/effects/decal_polygon.h"

DecalPolygon DecalPolygon::ClipPolygon(const DecalPlane& plane) const {
  DecalPolygon clipped;
  auto beyond = [&](const Vector3& point) { return Dot(plane.normal, point) + plane.distance; };
  for (size_t i = 0; i < vertices.size(); ++i) {
    const Vector3 &from = vertices[i], &to = vertices[(i + 1) % vertices.size()];
    const float a = beyond(from), b = beyond(to);
    if (a <= 0) clipped.vertices.push_back(from);
    if ((a <= 0) != (b <= 0)) clipped.vertices.push_back(from + (to - from) * (a / (a - b)));
  }
  return clipped;
}

#include "engine/render/sun_view.h"

#include <algorithm>

#include "engine/render/painter.h"

namespace {

constexpr float SoftEdge = 0.09f;  // metres
constexpr float FarthestShadow = 120;

// What the view can see between two heights.
Box SeenGround(const View& view, const Matrix4& intoSun, float bottom, float top) {
  Box seen;
  bool first = true;
  auto add = [&](const Vector3& point) {
    const Vector3 p = TransformPoint(intoSun, point);
    if (first) seen.centre = p;
    first = false;
    seen.Grow(p);
  };
  for (int corner = 0; corner < 4; ++corner) {
    const float x = corner & 1 ? view.halfWidth : -view.halfWidth, y = corner & 2 ? view.halfHeight : -view.halfHeight;
    auto at = [&](float depth) {
      const float wide = view.hasPerspective ? depth : 1;
      return view.position + view.rotation * Vector3{x * wide, y * wide, depth};
    };
    const Vector3 near = at(view.near), far = at(std::min(view.far, FarthestShadow));
    const float drop = far.y - near.y;
    float from = 0, to = 1;
    if (std::fabs(drop) > 0.01f) {
      const float a = (top - near.y) / drop, b = (bottom - near.y) / drop;
      from = Clamp01(std::min(a, b));
      to = Clamp01(std::max(a, b));
    }
    add(Lerp(near, far, from));
    add(Lerp(near, far, to));
  }
  return seen;
}

Box TurnedBounds(const Box& box, const Matrix4& turn) {
  Box turned{TransformPoint(turn, box.centre), {}};
  for (int corner = 0; corner < 8; ++corner) {
    const Vector3 sign{corner & 1 ? 1.0f : -1.0f, corner & 2 ? 1.0f : -1.0f, corner & 4 ? 1.0f : -1.0f};
    turned.Grow(TransformPoint(turn, box.centre + Scale(box.extents, sign)));
  }
  return turned;
}

}  // namespace

SunView LookFromSun(const View& view, const Vector3& toSun, const Box& lit, int mapSize) {
  const Matrix4 intoSun = Matrix4::View({}, Quaternion::LookRotation(-toSun));
  const Box all = TurnedBounds(lit, intoSun);
  const Box seen = SeenGround(view, intoSun, lit.Min().y, lit.Max().y);
  const Vector3 least = {std::max(all.Min().x, seen.Min().x), std::max(all.Min().y, seen.Min().y), 0};
  const Vector3 most = {std::min(all.Max().x, seen.Max().x), std::min(all.Max().y, seen.Max().y), 0};

  // Whole steps of size, and places on whole pixels of the map: else the edges of shadows crawl as the camera moves.
  const float needed = std::max({most.x - least.x, most.y - least.y, 1.0f}) * 1.02f;
  const float size = std::exp2(std::ceil(std::log2(needed) * 4) / 4);
  const float pixel = size / static_cast<float>(mapSize);
  const float x = std::round((least.x + most.x) / 2 / pixel) * pixel,
              y = std::round((least.y + most.y) / 2 / pixel) * pixel;

  SunView sun;
  const float half = size / 2;
  sun.clip = Matrix4::Orthographic(x - half, x + half, y - half, y + half, all.Min().z - 1, all.Max().z + 1) * intoSun;
  sun.matrix = Matrix4::TRS({0.5f, 0.5f, 0.5f}, Quaternion::Identity, {0.5f, 0.5f, 0.5f}) * sun.clip;
  // Wider than this, the samples would stand apart.
  sun.softness = std::min(SoftEdge / size, 1.4f / static_cast<float>(mapSize));
  sun.lift = 0.02f + 1.6f * pixel;
  return sun;
}

#include "engine/render/shadow_view.h"

#include <algorithm>

#include "engine/render/view.h"

namespace {

constexpr float DeepestShadows = 120;  // metres behind the nearest lit thing

// Bounds, in the sun's space, of the part of the view frustum that lies between the lowest and the highest lit thing:
// clips the frustum's edges to these heights.
Box FrustumBounds(const View& view, const Matrix4& intoSun, const Box& lit) {
  const float bottom = lit.Min().y, top = lit.Max().y;
  const Vector3 forward = view.rotation * Vector3::Forward;
  const Vector3 reach{std::fabs(forward.x), std::fabs(forward.y), std::fabs(forward.z)};
  const float begin = std::max(view.near, Dot(lit.centre - view.position, forward) - Dot(lit.extents, reach));
  Box seen;
  bool first = true;
  auto add = [&](const Vector3& point) {
    const Vector3 p = TransformPoint(intoSun, point);
    if (first) seen.centre = p;
    first = false;
    seen.Grow(p);
  };
  auto corner = [&](int i) {
    const float depth = i & 4 ? std::min(view.far, begin + DeepestShadows) : begin;
    const float wide = view.hasPerspective ? depth : 1;
    const float x = i & 1 ? view.halfWidth : -view.halfWidth, y = i & 2 ? view.halfHeight : -view.halfHeight;
    return view.position + view.rotation * Vector3{x * wide, y * wide, depth};
  };
  auto addEdge = [&](const Vector3& a, const Vector3& b) {
    const Vector3 &low = a.y < b.y ? a : b, &high = a.y < b.y ? b : a;
    if (high.y < bottom || low.y > top) return;
    add(Lerp(low, high, InverseLerp(low.y, high.y, bottom)));
    add(Lerp(high, low, InverseLerp(high.y, low.y, top)));
  };
  for (int i = 0; i < 8; ++i) {
    for (const int side : {1, 2, 4}) {
      if (!(i & side)) addEdge(corner(i), corner(i | side));
    }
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

// Keeps the shadow map steady: its size changes in steps, and its position in whole texels. Otherwise shadow edges
// shimmer as the camera moves.
struct Reach {
  float from, to;
};
Reach SnapToTexels(float from, float to, int mapSize) {
  const float size = std::exp2(std::ceil(std::log2(std::max(to - from, 1.0f) * 1.02f) * 4) / 4);
  const float pixel = size / static_cast<float>(mapSize), middle = std::round((from + to) / 2 / pixel) * pixel;
  return {middle - size / 2, middle + size / 2};
}

}  // namespace

ShadowView FitShadowView(const View& view, const Vector3& toSun, const Box& lit, int mapSize) {
  // Rolled like the camera, since the visible area fills the map best then.
  const Vector3 up = Cross(-toSun, view.rotation * Vector3::Right);
  const Matrix4 intoSun = Matrix4::View({}, Quaternion::LookRotation(-toSun, up));
  const Box all = TurnedBounds(lit, intoSun);
  const Box seen = FrustumBounds(view, intoSun, lit);
  const Vector3 least = {std::max(all.Min().x, seen.Min().x), std::max(all.Min().y, seen.Min().y), 0};
  const Vector3 most = {std::min(all.Max().x, seen.Max().x), std::min(all.Max().y, seen.Max().y), 0};
  const Reach x = SnapToTexels(least.x, most.x, mapSize), y = SnapToTexels(least.y, most.y, mapSize);

  ShadowView sun;
  sun.clip = Matrix4::Orthographic(x.from, x.to, y.from, y.to, all.Min().z - 1, all.Max().z + 1) * intoSun;
  sun.matrix = Matrix4::TRS({0.5f, 0.5f, 0.5f}, Quaternion::Identity, {0.5f, 0.5f, 0.5f}) * sun.clip;
  sun.lift = 0.02f + 1.6f * std::max(x.to - x.from, y.to - y.from) / static_cast<float>(mapSize);
  return sun;
}

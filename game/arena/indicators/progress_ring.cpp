#include "game/arena/indicators/progress_ring.h"

#include <cmath>

#include "engine/math/scalar.h"
#include "engine/object/describe.h"

REGISTER_TYPE(ProgressRing)

ProgressRing::ProgressRing() {
  constexpr int Sides = 48;
  constexpr float Inner = 0.42f, Outer = 0.5f;
  std::vector<Vertex> corners;
  std::vector<uint32_t> triangles;
  for (uint32_t i = 0; i <= Sides; ++i) {
    const float part = static_cast<float>(i) / Sides, angle = part * 2 * Pi;
    for (const float radius : {Inner, Outer}) {
      Vertex corner;
      corner.position = {std::sin(angle) * radius, 0, std::cos(angle) * radius};
      corner.normal = Vector3::Up;
      corner.uv = {radius == Inner ? 0.0f : 1.0f, part};
      corners.push_back(corner);
    }
    const uint32_t inner = 2 * i;
    if (i < Sides) triangles.insert(triangles.end(), {inner, inner + 1, inner + 2, inner + 2, inner + 1, inner + 3});
  }
  Set(std::move(corners), std::move(triangles));
}

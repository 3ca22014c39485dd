#include "engine/render/ground_square.h"

#include "engine/object/describe.h"

REGISTER_TYPE(GroundSquare)

GroundSquare::GroundSquare() {
  std::vector<Vertex> corners(4);
  for (int i = 0; i < 4; ++i) {
    corners[i].uv = {i & 1 ? 1.0f : 0.0f, i & 2 ? 1.0f : 0.0f};
    corners[i].position = {corners[i].uv.x - 0.5f, 0, corners[i].uv.y - 0.5f};
    corners[i].normal = Vector3::Up;
  }
  Set(std::move(corners), {0, 2, 1, 1, 2, 3});
}

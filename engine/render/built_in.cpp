#include "engine/render/built_in.h"

BuiltIn::BuiltIn(App&) {
  std::vector<Vertex> corners(4);
  for (int i = 0; i < 4; ++i) {
    const float x = i & 1 ? 1 : 0, y = i & 2 ? 1 : 0;
    corners[i].position = {x - 0.5f, y - 0.5f, 0};
    corners[i].normal = Vector3::Back;
    corners[i].uv = {x, y};
  }
  square.Set(corners, {0, 2, 1, 1, 2, 3});
  for (Vertex& corner : corners) corner.position = {corner.position.x, 0, -corner.uv.y};
  streak.Set(std::move(corners), {0, 2, 1, 1, 2, 3});

  white.SetPixels({1, 1, {255, 255, 255, 255}});

  constexpr int Size = 64;
  Picture picture{Size, Size, {}};
  for (int y = 0; y < Size; ++y) {
    for (int x = 0; x < Size; ++x) {
      const Vector2 from =
          Vector2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f} / (Size / 2) - Vector2::One;
      const float opacity = SmoothStep(0, 1, (1 - Length(from)) * 2.5f);
      picture.pixels.insert(picture.pixels.end(), {255, 255, 255, static_cast<uint8_t>(255 * opacity)});
    }
  }
  spot.repeats = false;
  spot.SetPixels(std::move(picture));
  spotMaterial.shader = Shader::Clear;
  spotMaterial.values.Set(ValueIdOf("_MainTex"), &spot);
  glowMaterial.shader = Shader::Glow;
  glowMaterial.values = spotMaterial.values;
}

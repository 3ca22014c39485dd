#include "engine/render/ripples.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "engine/time/random.h"

void Ripples::Describe(Description& d) {
  d.Field("resolution", &Ripples::_resolution).Field("meshes", &Ripples::_meshes).Field("width", &Ripples::_width);
}
REGISTER_TYPE(Ripples)

void Ripples::OnLoaded() {
  const int size = std::clamp(_resolution, 8, 1024), count = std::clamp(_meshes, 2, 32);
  Random random(7);  // the same on every machine
  std::vector<Vector2> middles;
  for (int i = 0; i < count * count; ++i) middles.push_back({random.Range(0.1f, 0.9f), random.Range(0.1f, 0.9f)});

  Picture picture{size, size, {}};
  for (int i = 0; i < size * size; ++i) {
    const Vector2 at = Vector2{static_cast<float>(i % size), static_cast<float>(i / size)} * (1.0f * count / size);
    const int column = static_cast<int>(at.x), row = static_cast<int>(at.y);
    float nearest = 9, second = 9;  // Voronoi diagram: lines run where two centres are equally near
    for (int k = 0; k < 9; ++k) {
      const int x = column + k % 3 - 1, y = row + k / 3 - 1;
      const Vector2& middle = middles[(y + count) % count * count + (x + count) % count];
      const float apart = Distance(at, middle + Vector2{static_cast<float>(x), static_cast<float>(y)});
      second = std::min(second, std::max(nearest, apart));
      nearest = std::min(nearest, apart);
    }
    const float light = 1 - Clamp01((second - nearest) / (2 * _width));
    const auto byte = static_cast<uint8_t>(255 * light * light * (3 - 2 * light));
    picture.pixels.insert(picture.pixels.end(), {byte, byte, byte, 255});
  }
  SetPixels(std::move(picture));
}

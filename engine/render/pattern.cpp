#include "engine/render/pattern.h"

#include <algorithm>
#include <cmath>

#include "engine/object/describe.h"

REGISTER_TYPE(Pattern)

const EnumMembers& MembersOf(Pattern::Shape) {
  static const EnumMembers members{{"Rectangle", 0}, {"Ellipse", 1}, {"Diamond", 2}, {"Star", 3}};
  return members;
}

void Pattern::Mark::Describe(Description& d) {
  d.Field("shape", &Mark::shape)
      .Field("colour", &Mark::colour)
      .Field("position", &Mark::position)
      .Field("size", &Mark::size)
      .Field("turn", &Mark::turn);
}

void Pattern::Describe(Description& d) {
  d.Field("resolution", &Pattern::_resolution).Field("ground", &Pattern::_ground).Field("marks", &Pattern::_marks);
}

bool Pattern::Mark::Covers(Vector2 point) const {
  point -= position;
  const float angle = turn * DegreesToRadians, c = std::cos(angle), s = std::sin(angle);
  // In its own measure the mark reaches from -1 to 1.
  const float x = (point.x * c + point.y * s) / size.x * 2, y = (point.y * c - point.x * s) / size.y * 2;
  switch (shape) {
    case Shape::Rectangle:
      return std::abs(x) <= 1 && std::abs(y) <= 1;
    case Shape::Ellipse:
      return x * x + y * y <= 1;
    case Shape::Diamond:
      return std::abs(x) + std::abs(y) <= 1;
    case Shape::Star: {
      // Five points: within each fifth of a turn the edge runs straight from a point to the notch beside it.
      const float fifth = 2 * Pi / 5, inner = 0.45f;
      const float aside = std::abs(Repeat(std::atan2(x, y) + fifth / 2, fifth) - fifth / 2);
      const float distance = std::sqrt(x * x + y * y);
      const Vector2 at{distance * std::cos(aside), distance * std::sin(aside)};
      const Vector2 notch{inner * std::cos(fifth / 2), inner * std::sin(fifth / 2)};
      return (notch.x - 1) * at.y - notch.y * (at.x - 1) >= 0;
    }
  }
  return false;
}

Colour Pattern::ColourAt(const Vector2& point) const {
  for (size_t i = _marks.size(); i-- > 0;) {
    for (int copy = 0; copy < 9; ++copy) {
      const Vector2 beside{static_cast<float>(copy % 3 - 1), static_cast<float>(copy / 3 - 1)};
      if (_marks[i].Covers(point + beside)) return _marks[i].colour;
    }
  }
  return _ground;
}

void Pattern::OnLoaded() {
  constexpr int Samples = 2;  // on each side of a pixel, for smooth edges
  const int size = std::clamp(_resolution, 1, 1024);
  Picture picture{size, size, std::vector<uint8_t>(4 * static_cast<size_t>(size) * size)};
  for (int pixel = 0; pixel < size * size; ++pixel) {
    float sum[4] = {};
    for (int sample = 0; sample < Samples * Samples; ++sample) {
      const float x = pixel % size + (sample % Samples + 0.5f) / Samples;
      const float y = pixel / size + (sample / Samples + 0.5f) / Samples;
      const Colour colour = ColourAt({x / size, y / size});
      const float parts[] = {colour.r, colour.g, colour.b, colour.a};
      for (int i = 0; i < 4; ++i) sum[i] += parts[i] * 255 / (Samples * Samples);
    }
    for (int i = 0; i < 4; ++i) picture.pixels[4 * pixel + i] = static_cast<uint8_t>(std::lround(sum[i]));
  }
  SetPixels(std::move(picture));
}

#include "engine/render/pattern.h"

#include <algorithm>
#include <cmath>

#include "engine/object/describe.h"

REGISTER_TYPE(Pattern)

const EnumMembers& MembersOf(Pattern::Shape) {
  static const EnumMembers members{{"Rectangle", 0}, {"Ellipse", 1}, {"Diamond", 2}, {"Star", 3}};
  return members;
}

void Pattern::Mark::Describe(Description& d) { FIELDS(d, Mark, shape, colour, position, size, turn); }

void Pattern::Describe(Description& d) {
  d.Field("resolution", &Pattern::_resolution).Field("ground", &Pattern::_ground).Field("marks", &Pattern::_marks);
}

// A mark with its rotation. In its own coordinates it reaches from -1 to 1.
class Pattern::Stencil {
 public:
  explicit Stencil(const Mark& mark) : _mark(mark) {
    const float angle = mark.turn * DegreesToRadians;
    _cos = std::cos(angle);
    _sin = std::sin(angle);
  }
  // Half the width and height of its bounds.
  Vector2 Reach() const {
    const float c = std::abs(_cos) / 2, s = std::abs(_sin) / 2;
    return {_mark.size.x * c + _mark.size.y * s, _mark.size.x * s + _mark.size.y * c};
  }
  bool Covers(const Vector2& fromMiddle) const;

 private:
  const Mark& _mark;
  float _cos, _sin;
};

bool Pattern::Stencil::Covers(const Vector2& fromMiddle) const {
  const float x = (fromMiddle.x * _cos + fromMiddle.y * _sin) / _mark.size.x * 2;
  const float y = (fromMiddle.y * _cos - fromMiddle.x * _sin) / _mark.size.y * 2;
  switch (_mark.shape) {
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

// Paints the mark onto a square grid. Its copies on all sides of the picture make the pattern seamless.
void Pattern::Paint(const Mark& mark, int side, std::vector<Colour>& grid) {
  const Stencil stencil(mark);
  const Vector2 reach = stencil.Reach();
  const auto whole = static_cast<float>(side);
  for (int copy = 0; copy < 9; ++copy) {
    const Vector2 middle = mark.position + Vector2{static_cast<float>(copy % 3 - 1), static_cast<float>(copy / 3 - 1)};
    auto first = [&](float edge) { return std::clamp(static_cast<int>(edge * whole), 0, side); };
    const int left = first(middle.x - reach.x), right = first(middle.x + reach.x + 1 / whole);
    const int bottom = first(middle.y - reach.y), top = first(middle.y + reach.y + 1 / whole);
    for (int y = bottom; y < top; ++y) {
      for (int x = left; x < right; ++x) {
        const Vector2 point{(static_cast<float>(x) + 0.5f) / whole, (static_cast<float>(y) + 0.5f) / whole};
        if (stencil.Covers(point - middle)) grid[static_cast<size_t>(y) * side + x] = mark.colour;
      }
    }
  }
}

void Pattern::OnLoaded() {
  constexpr int Samples = 2;  // supersampling, on each side of a pixel
  const int size = std::clamp(_resolution, 1, 1024), side = size * Samples;
  std::vector<Colour> grid(static_cast<size_t>(side) * side, _ground);
  for (const Mark& mark : _marks) Paint(mark, side, grid);

  Picture picture{size, size, std::vector<uint8_t>(4 * static_cast<size_t>(size) * size)};
  for (int pixel = 0; pixel < size * size; ++pixel) {
    float sum[4] = {};
    for (int sample = 0; sample < Samples * Samples; ++sample) {
      const int x = pixel % size * Samples + sample % Samples, y = pixel / size * Samples + sample / Samples;
      const Colour& colour = grid[static_cast<size_t>(y) * side + x];
      const float parts[] = {colour.r, colour.g, colour.b, colour.a};
      for (int i = 0; i < 4; ++i) sum[i] += parts[i] * 255 / (Samples * Samples);
    }
    for (int i = 0; i < 4; ++i) picture.pixels[4 * pixel + i] = static_cast<uint8_t>(std::lround(sum[i]));
  }
  SetPixels(std::move(picture));
}

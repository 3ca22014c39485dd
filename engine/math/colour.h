// A colour with its opacity, each component 0 to 1 (more for bright lights). Equality is exact.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/math/scalar.h"

struct Colour {
  float r = 0, g = 0, b = 0, a = 1;

  static const Colour White, Black, Clear;
  // "#RRGGBB" or "#RRGGBBAA", in either case; empty for anything else.
  static std::optional<Colour> FromHex(std::string_view text);

  bool operator==(const Colour&) const = default;
};

inline constexpr Colour Colour::White{1, 1, 1, 1}, Colour::Black{0, 0, 0, 1}, Colour::Clear{0, 0, 0, 0};

// "#RRGGBB", with "AA" only when it is not opaque.
std::string ToHex(const Colour& colour);

// Component-wise product, for tints.
constexpr Colour operator*(const Colour& a, const Colour& b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }

constexpr Colour LerpUnclamped(const Colour& a, const Colour& b, float t) {
  return {LerpUnclamped(a.r, b.r, t), LerpUnclamped(a.g, b.g, t), LerpUnclamped(a.b, b.b, t),
          LerpUnclamped(a.a, b.a, t)};
}
constexpr Colour Lerp(const Colour& a, const Colour& b, float t) { return LerpUnclamped(a, b, Clamp01(t)); }

// Animation curve: a value over time, interpolated between keys as a cubic Hermite spline. Before the first and after
// the last key it is constant.
#pragma once

#include <vector>

#include "engine/math/vector.h"

struct CurveKey {
  float time = 0, value = 0;
  float in = 0, out = 0;  // slopes before and after the key, in value per unit of time
  bool operator==(const CurveKey&) const = default;
};

class Curve {
 public:
  Curve() = default;  // no keys: 0 everywhere
  explicit Curve(std::vector<CurveKey> keys);
  // Passes through points (x is the time, y the value) without overshooting them.
  static Curve Smooth(const std::vector<Vector2>& points);
  // From (0, 0) to (1, 1).
  static Curve Linear();
  static Curve EaseInOut();

  float Evaluate(float time) const;
  float LastTime() const { return _keys.empty() ? 0 : _keys.back().time; }
  int KeyCount() const { return static_cast<int>(_keys.size()); }
  const std::vector<CurveKey>& Keys() const { return _keys; }

  bool operator==(const Curve&) const = default;

 private:
  std::vector<CurveKey> _keys;  // sorted by time; two keys of the same time make a jump
};

#include "engine/math/curve.h"

#include <algorithm>

namespace {

bool Earlier(const CurveKey& a, const CurveKey& b) { return a.time < b.time; }

float Slope(const CurveKey& a, const CurveKey& b) { return (b.value - a.value) / (b.time - a.time); }

// Monotone interpolation: 0 at a peak, otherwise the harmonic mean of the slopes on both sides.
float SmoothSlope(float before, float after) { return before * after > 0 ? 2 * before * after / (before + after) : 0; }

}  // namespace

Curve::Curve(std::vector<CurveKey> keys) : _keys(std::move(keys)) {
  std::stable_sort(_keys.begin(), _keys.end(), Earlier);
}

Curve Curve::Smooth(const std::vector<Vector2>& points) {
  std::vector<CurveKey> keys;
  for (const Vector2& point : points) keys.push_back({point.x, point.y});
  Curve curve(std::move(keys));
  for (size_t i = 0; i < curve._keys.size(); ++i) {
    CurveKey* key = &curve._keys[i];
    bool hasBefore = i > 0 && Earlier(key[-1], *key);
    bool hasAfter = i + 1 < curve._keys.size() && Earlier(*key, key[1]);
    float before = hasBefore ? Slope(key[-1], *key) : hasAfter ? Slope(*key, key[1]) : 0;
    float after = hasAfter ? Slope(*key, key[1]) : before;
    key->in = key->out = SmoothSlope(before, after);
  }
  return curve;
}

Curve Curve::Linear() { return Curve({{0, 0, 1, 1}, {1, 1, 1, 1}}); }
Curve Curve::EaseInOut() { return Curve({{0, 0, 0, 0}, {1, 1, 0, 0}}); }

float Curve::Evaluate(float time) const {
  if (_keys.empty()) return 0;
  auto next = std::upper_bound(_keys.begin(), _keys.end(), CurveKey{time}, Earlier);
  if (next == _keys.begin()) return _keys.front().value;
  if (next == _keys.end()) return _keys.back().value;
  const CurveKey& a = next[-1];
  const CurveKey& b = *next;
  float length = b.time - a.time, t = (time - a.time) / length, rest = 1 - t;
  float bend = t * rest * (rest * a.out - t * b.in) * length;
  return a.value + (b.value - a.value) * t * t * (3 - 2 * t) + bend;
}

// Four numbers with which the processor reckons at once, in about the time of one.
#pragma once

#include <limits>

#include "engine/math/vector.h"

using Four = float __attribute__((vector_size(16)));
using FourAnswers = int __attribute__((vector_size(16)));  // of a comparison: -1 for yes, 0 for no

inline Four AllFour(float value) { return Four{value, value, value, value}; }
inline Four AsFour(const Vector3& v) { return Four{v.x, v.y, v.z, 0}; }
inline Vector3 AsVector(Four v) { return {v[0], v[1], v[2]}; }
inline Four Lesser(Four a, Four b) { return a < b ? a : b; }
inline Four Greater(Four a, Four b) { return a > b ? a : b; }

inline float Least(Four a) {
  a = Lesser(a, __builtin_shufflevector(a, a, 2, 3, 0, 1));
  return Lesser(a, __builtin_shufflevector(a, a, 1, 0, 3, 2))[0];
}
inline float Greatest(Four a) {
  a = Greater(a, __builtin_shufflevector(a, a, 2, 3, 0, 1));
  return Greater(a, __builtin_shufflevector(a, a, 1, 0, 3, 2))[0];
}

// A bit for each yes.
inline unsigned Bits(FourAnswers answers) {
#ifdef __SSE__
  return static_cast<unsigned>(__builtin_ia32_movmskps(reinterpret_cast<Four>(answers)));
#else
  return (answers[0] & 1) | (answers[1] & 2) | (answers[2] & 4) | (answers[3] & 8);
#endif
}

// Four vectors side by side.
struct FourVectors {
  Four x{}, y{}, z{};

  Vector3 At(int i) const { return {x[i], y[i], z[i]}; }
  void Set(int i, const Vector3& v) { x[i] = v.x, y[i] = v.y, z[i] = v.z; }
};

inline Four Dot(const FourVectors& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

// Looks through many numbers for the greatest one, and where it stands: the first of equals.
class GreatestOfMany {
 public:
  void See(Four values) {
    const Four greatest = Greater(values, _values);
    const FourAnswers places = (greatest > _values) & reinterpret_cast<FourAnswers>(_next);
    _places = Greater(_places, reinterpret_cast<Four>(places));  // which grow
    _values = greatest;
    _next += 4;
  }
  float Value() const { return Greatest(_values); }
  int Place() const {
    const Four places = _values == AllFour(Value()) ? _places : AllFour(std::numeric_limits<float>::infinity());
    return static_cast<int>(Least(places));
  }

 private:
  Four _values = AllFour(-std::numeric_limits<float>::infinity());
  Four _places{0, 1, 2, 3}, _next{0, 1, 2, 3};
};

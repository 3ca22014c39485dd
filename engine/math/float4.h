// Four floats in one SIMD register.
#pragma once

#include <limits>

#include "engine/math/vector.h"

using Float4 = float __attribute__((vector_size(16)));
using Mask4 = int __attribute__((vector_size(16)));  // result of a comparison: -1 for true, 0 for false

inline Float4 Splat(float value) { return Float4{value, value, value, value}; }
inline Float4 AsFloat4(const Vector3& v) { return Float4{v.x, v.y, v.z, 0}; }
inline Vector3 AsVector(Float4 v) { return {v[0], v[1], v[2]}; }
inline Float4 Min(Float4 a, Float4 b) { return a < b ? a : b; }
inline Float4 Max(Float4 a, Float4 b) { return a > b ? a : b; }

inline float MinElement(Float4 a) {
  a = Min(a, __builtin_shufflevector(a, a, 2, 3, 0, 1));
  return Min(a, __builtin_shufflevector(a, a, 1, 0, 3, 2))[0];
}
inline float MaxElement(Float4 a) {
  a = Max(a, __builtin_shufflevector(a, a, 2, 3, 0, 1));
  return Max(a, __builtin_shufflevector(a, a, 1, 0, 3, 2))[0];
}

// One bit for each component that is true.
inline unsigned Bits(Mask4 answers) {
#ifdef __SSE__
  return static_cast<unsigned>(__builtin_ia32_movmskps(reinterpret_cast<Float4>(answers)));
#else
  return (answers[0] & 1) | (answers[1] & 2) | (answers[2] & 4) | (answers[3] & 8);
#endif
}

// Four vectors as a structure of arrays.
struct Vector3x4 {
  Float4 x{}, y{}, z{};

  Vector3 At(int i) const { return {x[i], y[i], z[i]}; }
  void Set(int i, const Vector3& v) { x[i] = v.x, y[i] = v.y, z[i] = v.z; }
};

inline Float4 Dot(const Vector3x4& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

// Finds the greatest of many numbers and its index. Of equal ones, the first.
class ArgMax {
 public:
  void See(Float4 values) {
    const Float4 greatest = Max(values, _values);
    const Mask4 places = (greatest > _values) & reinterpret_cast<Mask4>(_next);
    _places = Max(_places, reinterpret_cast<Float4>(places));  // keeps the newer index, which is greater
    _values = greatest;
    _next += 4;
  }
  float Value() const { return MaxElement(_values); }
  int Place() const {
    const Float4 places = _values == Splat(Value()) ? _places : Splat(std::numeric_limits<float>::infinity());
    return static_cast<int>(MinElement(places));
  }

 private:
  Float4 _values = Splat(-std::numeric_limits<float>::infinity());
  Float4 _places{0, 1, 2, 3}, _next{0, 1, 2, 3};
};

// 4×4 matrix, column-major as in OpenGL. Points are column vectors: (a * b) applies b first.
#pragma once

#include "engine/math/quaternion.h"
#include "engine/math/vector.h"

struct Matrix4 {
  float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

  static const Matrix4 Identity;
  // Scales, then rotates, then translates.
  static Matrix4 TRS(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
  // From world space into the space of a camera that looks along its own +z.
  static Matrix4 View(const Vector3& position, const Quaternion& rotation);

  // From camera space (x right, y up, z forward) into OpenGL's clip space; near maps to -1 and far to 1.
  static Matrix4 Perspective(float verticalDegrees, float aspect, float near, float far);
  static Matrix4 Orthographic(float left, float right, float bottom, float top, float near, float far);
  // halfHeight is half of what is seen from bottom to top; aspect is width / height.
  static Matrix4 Orthographic(float halfHeight, float aspect, float near, float far) {
    return Orthographic(-halfHeight * aspect, halfHeight * aspect, -halfHeight, halfHeight, near, far);
  }

  bool operator==(const Matrix4&) const = default;
};

inline constexpr Matrix4 Matrix4::Identity{};

Matrix4 operator*(const Matrix4& a, const Matrix4& b);
Matrix4 Transposed(const Matrix4& matrix);
// All zeros if there is none, as for an object with a scale of 0.
Matrix4 Inverse(const Matrix4& matrix);

constexpr Vector4 operator*(const Matrix4& a, const Vector4& v) {
  const float* m = a.m;
  return {m[0] * v.x + m[4] * v.y + m[8] * v.z + m[12] * v.w, m[1] * v.x + m[5] * v.y + m[9] * v.z + m[13] * v.w,
          m[2] * v.x + m[6] * v.y + m[10] * v.z + m[14] * v.w, m[3] * v.x + m[7] * v.y + m[11] * v.z + m[15] * v.w};
}
// For matrices without a projection.
constexpr Vector3 TransformPoint(const Matrix4& a, const Vector3& p) {
  Vector4 v = a * Vector4{p.x, p.y, p.z, 1};
  return {v.x, v.y, v.z};
}
// Without the translation.
constexpr Vector3 TransformDirection(const Matrix4& a, const Vector3& d) {
  Vector4 v = a * Vector4{d.x, d.y, d.z, 0};
  return {v.x, v.y, v.z};
}
// With the perspective division by w, for projections and their inverses; zero if w is 0.
constexpr Vector3 ProjectPoint(const Matrix4& a, const Vector3& p) {
  Vector4 v = a * Vector4{p.x, p.y, p.z, 1};
  return v.w == 0 ? Vector3{} : Vector3{v.x / v.w, v.y / v.w, v.z / v.w};
}

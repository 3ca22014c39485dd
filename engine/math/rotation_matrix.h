// Rotation matrix. Rotates many vectors faster than the quaternion.
#pragma once

#include "engine/math/quaternion.h"

struct RotationMatrix {
  explicit constexpr RotationMatrix(const Quaternion& q)
      : x(q * Vector3::Right), y(q * Vector3::Up), z(q * Vector3::Forward) {}
  Vector3 x, y, z;
};

constexpr Vector3 operator*(const RotationMatrix& axes, const Vector3& v) {
  return axes.x * v.x + axes.y * v.y + axes.z * v.z;
}

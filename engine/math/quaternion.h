// A rotation as a unit quaternion. Angles are in degrees; Euler angles turn about z, then x, then y. Equality is exact.
#pragma once

#include "engine/math/vector.h"

struct AxisAngle {
  float degrees = 0;
  Vector3 axis = Vector3::Right;
};

struct Quaternion {
  float x = 0, y = 0, z = 0, w = 1;

  static const Quaternion Identity;
  static Quaternion FromEuler(const Vector3& degrees);
  // The axis needs no length of 1; a zero axis gives Identity.
  static Quaternion AngleAxis(float degrees, const Vector3& axis);
  // Turns the z axis to `forward`, and the y axis as close to `up` as possible. A zero `forward` gives Identity. If
  // `up` is zero or parallel to `forward`, the roll is arbitrary.
  static Quaternion LookRotation(const Vector3& forward, const Vector3& up = Vector3::Up);
  // The shortest turn from one direction to another; Identity when either is zero.
  static Quaternion FromToRotation(const Vector3& from, const Vector3& to);

  bool operator==(const Quaternion&) const = default;
};

inline constexpr Quaternion Quaternion::Identity{0, 0, 0, 1};

// Each angle in [0, 360).
Vector3 ToEuler(const Quaternion& q);
// The shortest way: 0 to 180 degrees.
AxisAngle ToAngleAxis(const Quaternion& q);

constexpr float Dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
constexpr Quaternion Inverse(const Quaternion& q) { return {-q.x, -q.y, -q.z, q.w}; }

// Rotates by b first, then by a.
constexpr Quaternion operator*(const Quaternion& a, const Quaternion& b) {
  return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
          a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}
constexpr Vector3 operator*(const Quaternion& q, const Vector3& v) {
  Vector3 axis{q.x, q.y, q.z};
  Vector3 twice = 2 * Cross(axis, v);
  return v + q.w * twice + Cross(axis, twice);
}

// Restores the length of 1, from which long chains of products drift away. Zero gives Identity.
Quaternion Normalised(const Quaternion& q);

// All of these go the shortest way.
float Angle(const Quaternion& a, const Quaternion& b);
Quaternion SlerpUnclamped(const Quaternion& a, const Quaternion& b, float t);
inline Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t) { return SlerpUnclamped(a, b, Clamp01(t)); }
// Turns by at most maxDegrees, and never beyond `to`.
Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float maxDegrees);

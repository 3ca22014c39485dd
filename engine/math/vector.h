// Vectors of two, three and four floats. Metres, y up, z forward, x right. Equality is exact.
#pragma once

#include <cmath>
#include <concepts>
#include <type_traits>

#include "engine/math/scalar.h"

struct Vector2 {
  float x = 0, y = 0;

  static const Vector2 Zero, One, Up, Right;

  bool operator==(const Vector2&) const = default;
  constexpr Vector2& operator+=(const Vector2& b) { return x += b.x, y += b.y, *this; }
  constexpr Vector2& operator-=(const Vector2& b) { return x -= b.x, y -= b.y, *this; }
  constexpr Vector2& operator*=(float s) { return x *= s, y *= s, *this; }
  constexpr Vector2& operator/=(float s) { return x /= s, y /= s, *this; }
  friend constexpr Vector2 operator*(Vector2 a, float s) { return a *= s; }
  friend constexpr Vector2 operator*(float s, Vector2 a) { return a *= s; }
  friend constexpr Vector2 operator/(Vector2 a, float s) { return a /= s; }
};

struct Vector3 {
  float x = 0, y = 0, z = 0;

  static const Vector3 Zero, One, Up, Down, Right, Left, Forward, Back;

  bool operator==(const Vector3&) const = default;
  constexpr Vector3& operator+=(const Vector3& b) { return x += b.x, y += b.y, z += b.z, *this; }
  constexpr Vector3& operator-=(const Vector3& b) { return x -= b.x, y -= b.y, z -= b.z, *this; }
  constexpr Vector3& operator*=(float s) { return x *= s, y *= s, z *= s, *this; }
  constexpr Vector3& operator/=(float s) { return x /= s, y /= s, z /= s, *this; }
  friend constexpr Vector3 operator*(Vector3 a, float s) { return a *= s; }
  friend constexpr Vector3 operator*(float s, Vector3 a) { return a *= s; }
  friend constexpr Vector3 operator/(Vector3 a, float s) { return a /= s; }
};

struct Vector4 {
  float x = 0, y = 0, z = 0, w = 0;

  static const Vector4 Zero, One;

  bool operator==(const Vector4&) const = default;
  constexpr Vector4& operator+=(const Vector4& b) { return x += b.x, y += b.y, z += b.z, w += b.w, *this; }
  constexpr Vector4& operator-=(const Vector4& b) { return x -= b.x, y -= b.y, z -= b.z, w -= b.w, *this; }
  constexpr Vector4& operator*=(float s) { return x *= s, y *= s, z *= s, w *= s, *this; }
  constexpr Vector4& operator/=(float s) { return x /= s, y /= s, z /= s, w /= s, *this; }
  friend constexpr Vector4 operator*(Vector4 a, float s) { return a *= s; }
  friend constexpr Vector4 operator*(float s, Vector4 a) { return a *= s; }
  friend constexpr Vector4 operator/(Vector4 a, float s) { return a /= s; }
};

inline constexpr Vector2 Vector2::Zero{0, 0}, Vector2::One{1, 1}, Vector2::Up{0, 1}, Vector2::Right{1, 0};
inline constexpr Vector3 Vector3::Zero{0, 0, 0}, Vector3::One{1, 1, 1};
inline constexpr Vector3 Vector3::Up{0, 1, 0}, Vector3::Down{0, -1, 0}, Vector3::Right{1, 0, 0},
    Vector3::Left{-1, 0, 0};
inline constexpr Vector3 Vector3::Forward{0, 0, 1}, Vector3::Back{0, 0, -1};
inline constexpr Vector4 Vector4::Zero{0, 0, 0, 0}, Vector4::One{1, 1, 1, 1};

template <class V>
concept AnyVector = std::same_as<V, Vector2> || std::same_as<V, Vector3> || std::same_as<V, Vector4>;
// Only the first argument determines the type, so the others may be written as {x, y, z}.
template <class V>
using SameVector = const std::type_identity_t<V>&;

template <AnyVector V>
constexpr V operator+(V a, const V& b) {
  return a += b;
}
template <AnyVector V>
constexpr V operator-(V a, const V& b) {
  return a -= b;
}
template <AnyVector V>
constexpr V operator-(V a) {
  return a *= -1;
}

constexpr float Dot(const Vector2& a, const Vector2& b) { return a.x * b.x + a.y * b.y; }
constexpr float Dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr float Dot(const Vector4& a, const Vector4& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
constexpr Vector3 Cross(const Vector3& a, const Vector3& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
// Component-wise product.
constexpr Vector2 Scale(const Vector2& a, const Vector2& b) { return {a.x * b.x, a.y * b.y}; }
constexpr Vector3 Scale(const Vector3& a, const Vector3& b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }

template <AnyVector V>
constexpr float LengthSquared(const V& v) {
  return Dot(v, v);
}
template <AnyVector V>
float Length(const V& v) {
  return std::sqrt(Dot(v, v));
}
template <AnyVector V>
float Distance(const V& a, SameVector<V> b) {
  return Length(a - b);
}

// Shorter vectors are only rounding errors and have no direction.
inline constexpr float MinDirection = 1e-5f;

// Of length 1; zero gives zero.
template <AnyVector V>
V Normalised(const V& v) {
  float length = Length(v);
  return length > MinDirection ? v / length : V{};
}
template <AnyVector V>
V ClampLength(const V& v, float maxLength) {
  float length = Length(v);
  return length > maxLength ? v * (maxLength / length) : v;
}

template <AnyVector V>
constexpr V LerpUnclamped(const V& a, SameVector<V> b, float t) {
  return t == 1 ? b : a + (b - a) * t;
}
template <AnyVector V>
constexpr V Lerp(const V& a, SameVector<V> b, float t) {
  return LerpUnclamped(a, b, Clamp01(t));
}
template <AnyVector V>
V MoveTowards(const V& from, SameVector<V> to, float maxStep) {
  float distance = Distance(from, to);
  return distance > maxStep ? from + (to - from) * (maxStep / distance) : to;
}

// 0 to 180; 0 when either vector is zero.
float Angle(const Vector2& a, const Vector2& b);
float Angle(const Vector3& a, const Vector3& b);

// Spherical interpolation of the direction, with linear interpolation of the length. Opposite vectors turn about any
// perpendicular axis. If one is zero, this is a Lerp.
Vector3 SlerpUnclamped(const Vector3& a, const Vector3& b, float t);
inline Vector3 Slerp(const Vector3& a, const Vector3& b, float t) { return SlerpUnclamped(a, b, Clamp01(t)); }

// Turns `from` towards the direction of `to`, never beyond it, and keeps its length.
Vector3 RotateTowards(const Vector3& from, const Vector3& to, float maxDegrees);

// Some unit vector at a right angle to v.
Vector3 AnyPerpendicular(const Vector3& v);

// Projects v on a direction, or on the plane with this normal. Neither needs length 1.
Vector3 ProjectOn(const Vector3& v, const Vector3& direction);
Vector3 ProjectOnPlane(const Vector3& v, const Vector3& normal);

// Follows target like a critically damped spring, without overshooting. The caller keeps velocity between calls;
// smoothTime is about the time to get there. A deltaTime of 0 gives current.
Vector3 SmoothDamp(const Vector3& current, const Vector3& target, Vector3& velocity, float smoothTime, float deltaTime);

#include "engine/math/quaternion.h"

#include <algorithm>

namespace {

// Sine and cosine of half the angle, computed in double so that a turn by 90 degrees maps axes exactly to axes.
struct HalfAngle {
  float sine = 0, cosine = 1;
  explicit HalfAngle(float degrees) {
    if (degrees == 0) return;  // most turns are about a single axis
    double half = degrees * (3.14159265358979323846 / 360);
    sine = static_cast<float>(std::sin(half));
    cosine = static_cast<float>(std::cos(half));
  }
};

// Converts a rotation matrix, given by its columns. Of the four equivalent formulas, the one with the largest component
// is the most precise.
Quaternion FromAxes(const Vector3& x, const Vector3& y, const Vector3& z) {
  Quaternion squares{1 + x.x - y.y - z.z, 1 - x.x + y.y - z.z, 1 - x.x - y.y + z.z, 1 + x.x + y.y + z.z};
  float wx = y.z - z.y, wy = z.x - x.z, wz = x.y - y.x;
  float xy = y.x + x.y, xz = z.x + x.z, yz = z.y + y.z;
  float largest = std::max({squares.x, squares.y, squares.z, squares.w});
  if (largest == squares.w) return Normalised(Quaternion{wx, wy, wz, squares.w});
  if (largest == squares.x) return Normalised(Quaternion{squares.x, xy, xz, wx});
  if (largest == squares.y) return Normalised(Quaternion{xy, squares.y, yz, wy});
  return Normalised(Quaternion{xz, yz, squares.z, wz});
}

}  // namespace

Quaternion Quaternion::FromEuler(const Vector3& degrees) {
  HalfAngle x(degrees.x), y(degrees.y), z(degrees.z);
  return Quaternion{0, y.sine, 0, y.cosine} * Quaternion{x.sine, 0, 0, x.cosine} * Quaternion{0, 0, z.sine, z.cosine};
}

Quaternion Quaternion::AngleAxis(float degrees, const Vector3& axis) {
  Vector3 unit = Normalised(axis);
  if (unit == Vector3::Zero) return Identity;
  HalfAngle half(degrees);
  return {unit.x * half.sine, unit.y * half.sine, unit.z * half.sine, half.cosine};
}

Quaternion Quaternion::LookRotation(const Vector3& forward, const Vector3& up) {
  Vector3 z = Normalised(forward);
  if (z == Vector3::Zero) return Identity;
  Vector3 x = Normalised(Cross(Normalised(up), z));
  if (x == Vector3::Zero) return FromToRotation(Vector3::Forward, z);
  return FromAxes(x, Cross(z, x), z);
}

Quaternion Quaternion::FromToRotation(const Vector3& from, const Vector3& to) {
  Vector3 a = Normalised(from), b = Normalised(to);
  if (a == Vector3::Zero || b == Vector3::Zero) return Identity;
  float sum = Length(a + b);  // twice the cosine of half the angle
  // Nearly opposite: rounding errors alone would determine the axis.
  if (sum < 3e-4f) return AngleAxis(180, AnyPerpendicular(a));
  Vector3 axis = Cross(a, b) / sum;
  return Normalised(Quaternion{axis.x, axis.y, axis.z, sum / 2});
}

Vector3 ToEuler(const Quaternion& q) {
  Vector3 forward = q * Vector3::Forward, right = q * Vector3::Right;
  float level = std::hypot(forward.x, forward.z);
  // Gimbal lock: when looking straight up or down, y and z turn about the same axis, and y takes it all.
  float y = level > 1e-5f ? std::atan2(forward.x, forward.z) : std::atan2(-right.z, right.x);
  Vector3 euler{std::atan2(-forward.y, level) * RadiansToDegrees, y * RadiansToDegrees, 0};
  Quaternion rest = Inverse(Quaternion::FromEuler(euler)) * q;
  euler.z = 2 * std::atan2(rest.z, rest.w) * RadiansToDegrees;
  return {Repeat(euler.x, 360), Repeat(euler.y, 360), Repeat(euler.z, 360)};
}

AxisAngle ToAngleAxis(const Quaternion& q) {
  Vector3 axis{q.x, q.y, q.z};
  if (q.w < 0) axis = -axis;
  float length = Length(axis);
  if (length == 0) return {};
  return {2 * std::atan2(length, std::fabs(q.w)) * RadiansToDegrees, axis / length};
}

Quaternion Normalised(const Quaternion& q) {
  float length = std::sqrt(Dot(q, q));
  if (length == 0) return Quaternion::Identity;
  return {q.x / length, q.y / length, q.z / length, q.w / length};
}

float Angle(const Quaternion& a, const Quaternion& b) { return ToAngleAxis(Inverse(a) * b).degrees; }

Quaternion SlerpUnclamped(const Quaternion& a, const Quaternion& b, float t) {
  if (t == 1) return b;
  AxisAngle turn = ToAngleAxis(Inverse(a) * b);
  return a * Quaternion::AngleAxis(turn.degrees * t, turn.axis);
}

Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float maxDegrees) {
  float angle = Angle(from, to);
  return angle <= maxDegrees ? to : Slerp(from, to, maxDegrees / angle);
}

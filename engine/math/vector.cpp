/*
 * Measures angles, turns and projects vectors, and moves a point smoothly to a target. Directions
 * pass through Normalised first, so inputs need not have length 1. RotateTowards builds on Slerp,
 * which in turn builds on Angle and AnyPerpendicular.
 */
#include "engine/math/vector.h"

#include <algorithm>

#include "engine/math/quaternion.h"

namespace {

// Precise also near 0 and 180 degrees, unlike an arc cosine.
template <AnyVector V>
float AngleBetween(const V& a, const V& b) {
  V u = Normalised(a), v = Normalised(b);
  if (u == V{} || v == V{}) return 0;
  // Unit vectors d apart give lengths 2 sin(d/2) and 2 cos(d/2). At 90 degrees both are 1.41, so
  // atan2 gives 45, doubled to 90.
  return 2 * std::atan2(Length(u - v), Length(u + v)) * RadiansToDegrees;
}

}  // namespace

float Angle(const Vector2& a, const Vector2& b) { return AngleBetween(a, b); }
float Angle(const Vector3& a, const Vector3& b) { return AngleBetween(a, b); }

Vector3 SlerpUnclamped(const Vector3& a, const Vector3& b, float t) {
  Vector3 from = Normalised(a), to = Normalised(b);
  if (t == 1 || from == Vector3::Zero || to == Vector3::Zero) return LerpUnclamped(a, b, t);
  Vector3 axis = Normalised(Cross(from, to));
  // Parallel and opposite directions have no cross product to turn about.
  if (axis == Vector3::Zero) axis = AnyPerpendicular(from);
  return Quaternion::AngleAxis(Angle(from, to) * t, axis) * from * LerpUnclamped(Length(a), Length(b), t);
}

Vector3 RotateTowards(const Vector3& from, const Vector3& to, float maxDegrees) {
  float angle = Angle(from, to);
  if (angle == 0) return from;
  // With 30 of 90 degrees allowed, t is 1/3; Slerp clamps larger fractions to 1.
  return Slerp(from, Normalised(to) * Length(from), maxDegrees / angle);
}

Vector3 AnyPerpendicular(const Vector3& v) {
  Vector3 direction = Normalised(v);
  // Crossing with a nearly parallel axis would leave too little to normalise, so steep vectors use
  // Right.
  return Normalised(Cross(direction, std::fabs(direction.y) < 0.9f ? Vector3::Up : Vector3::Right));
}

Vector3 ProjectOn(const Vector3& v, const Vector3& direction) {
  Vector3 unit = Normalised(direction);
  return unit * Dot(v, unit);
}

Vector3 ProjectOnPlane(const Vector3& v, const Vector3& normal) { return v - ProjectOn(v, normal); }

Vector3 SmoothDamp(const Vector3& current, const Vector3& target, Vector3& velocity, float smoothTime,
                   float deltaTime) {
  if (deltaTime <= 0) return current;
  float stiffness = 2 / std::max(smoothTime, 1e-4f);
  float x = stiffness * deltaTime;
  float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);  // e^-x, stable for steps of any length
  Vector3 offset = current - target;
  Vector3 step = (velocity + offset * stiffness) * deltaTime;
  Vector3 result = target + (offset + step) * decay;
  // Beyond the target the offset has changed sides; the motion then ends there, with no velocity
  // left.
  bool passed = Dot(offset, result - target) < 0;
  velocity = passed ? Vector3{} : (velocity - step * stiffness) * decay;
  return passed ? target : result;
}

// Operations on plain numbers. Angles are in degrees.
#pragma once

#include <cmath>

inline constexpr float Pi = 3.14159265f;
inline constexpr float DegreesToRadians = Pi / 180;
inline constexpr float RadiansToDegrees = 180 / Pi;

// NaN gives 0.
constexpr float Clamp01(float value) { return value > 0 ? (value < 1 ? value : 1) : 0; }

// Exactly a at 0 and exactly b at 1.
constexpr float LerpUnclamped(float a, float b, float t) { return t == 1 ? b : a + (b - a) * t; }
constexpr float Lerp(float a, float b, float t) { return LerpUnclamped(a, b, Clamp01(t)); }

// Where value lies between a and b, as 0 to 1; 0 when a and b are equal.
constexpr float InverseLerp(float a, float b, float value) { return a == b ? 0 : Clamp01((value - a) / (b - a)); }

// Lerp that starts and ends gently.
constexpr float SmoothStep(float a, float b, float t) {
  t = Clamp01(t);
  return LerpUnclamped(a, b, t * t * (3 - 2 * t));
}

constexpr float MoveTowards(float from, float to, float maxStep) {
  if (to - from > maxStep) return from + maxStep;
  if (from - to > maxStep) return from - maxStep;
  return to;
}

// In [0, length), also for negative t; 0 when length is 0. Takes a double, for clocks.
inline float Repeat(double t, float length) {
  double rest = std::fmod(t, length);
  if (rest < 0) rest += length;
  float result = static_cast<float>(rest);
  return result < length ? result : 0;  // a tiny negative t rounds up to length
}

// Runs from 0 to length and back, also for negative t.
inline float PingPong(double t, float length) { return length - std::fabs(Repeat(t, 2 * length) - length); }

// The shortest turn from one angle to another, in (-180, 180].
inline float DeltaAngle(float from, float to) {
  float turn = Repeat(static_cast<double>(to) - from, 360);
  return turn > 180 ? turn - 360 : turn;
}

// Rounds halves to even. Values beyond the range of int give its limits, and NaN gives 0.
int RoundToInt(double value);

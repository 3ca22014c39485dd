// Vectors of two, three and four floats. Metres, y up, z forward, x right.
#pragma once

struct Vector2 {
  float x = 0, y = 0;
  bool operator==(const Vector2&) const = default;
};

struct Vector3 {
  float x = 0, y = 0, z = 0;
  bool operator==(const Vector3&) const = default;
};

struct Vector4 {
  float x = 0, y = 0, z = 0, w = 0;
  bool operator==(const Vector4&) const = default;
};

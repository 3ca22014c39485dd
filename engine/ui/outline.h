// Vector outline of a shape. Computes the distance of each pixel from it, to draw it with smooth edges.
#pragma once

#include <string_view>
#include <vector>

#include "engine/math/vector.h"

class Outline {
 public:
  // M, L, H, V, C, Q and Z of SVG paths. Returns false for anything else.
  bool AddPath(std::string_view path);
  void AddCircle(const Vector2& centre, float radius);
  void AddBox(const Vector2& min, const Vector2& max, float round);

  void Transform(const Vector2& scale, const Vector2& offset);

  // For each pixel, row by row: the signed distance, negative inside, at most `reach` pixels either way.
  std::vector<float> Distances(int width, int height, float reach) const;
  // The first and the last row that it touches, in the units of its points.
  Vector2 Rows() const;

 private:
  struct Line {
    std::vector<Vector2> points;
    bool isClosed = false;
  };
  void AddCurve(const Vector2& a, const Vector2& b, const Vector2& end);
  void Close();
  std::vector<Line> _lines;
};

// Lines that enclose a shape, and how far each pixel of a picture lies from them.
#pragma once

#include <string_view>
#include <vector>

#include "engine/math/vector.h"

class Outline {
 public:
  // M, L, H, V, C, Q and Z as SVG writes them; false when something else stands there.
  bool AddPath(std::string_view path);
  void AddCircle(const Vector2& centre, float radius);
  void AddBox(const Vector2& min, const Vector2& max, float round);

  void Transform(const Vector2& scale, const Vector2& offset);

  // For each pixel, row by row: less than 0 inside, at the most `reach` pixels either way.
  std::vector<float> Distances(int width, int height, float reach) const;
  // From the first to the last row that it touches, in the measure of its points.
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

// Draws a line through points in the world, turned towards the camera.
#pragma once

#include <span>

#include "engine/render/renderer.h"

class LineRenderer : public Renderer {
 public:
  static void Describe(Description& d);

  std::span<const Vector3> Points() const { return _points; }
  void SetPoints(std::span<const Vector3> points);
  void SetColours(const Colour& start, const Colour& end);
  void SetWidth(float metres);

  Box Bounds() const override;

 protected:
  void Collect(DrawList& list) override;

 private:
  std::vector<Vector3> _points;
  Colour _startColour = Colour::White, _endColour = Colour::White;
  float _width = 0.1f;
  Mesh _mesh;
  bool _changed = true;
};

#include "engine/render/line_renderer.h"

#include "engine/object/describe.h"
#include "engine/render/draw_list.h"
#include "engine/render/line_mesh.h"

void LineMesh::Add(std::span<const Vector3> points, float width, const Colour& start, const Colour& end) {
  const size_t count = points.size();
  if (count < 2) return;
  const uint32_t first = static_cast<uint32_t>(_vertices.size());
  for (size_t i = 0; i < count; ++i) {
    Vertex vertex;
    vertex.position = points[i];
    vertex.normal = Normalised(points[std::min(i + 1, count - 1)] - points[i > 0 ? i - 1 : 0]);
    vertex.SetColour(Lerp(start, end, static_cast<float>(i) / static_cast<float>(count - 1)));
    for (float side : {-width / 2, width / 2}) {
      vertex.uv = {side, 0};
      _vertices.push_back(vertex);
    }
  }
  for (uint32_t at = first; at + 3 < _vertices.size(); at += 2) {
    // Both windings, since either side may face the camera.
    _indices.insert(_indices.end(), {at, at + 1, at + 2, at + 2, at + 1, at + 3});
    _indices.insert(_indices.end(), {at, at + 2, at + 1, at + 2, at + 3, at + 1});
  }
}

void LineMesh::MoveTo(Mesh& mesh) { mesh.Set(std::move(_vertices), std::move(_indices)); }

void LineRenderer::Describe(Description& d) {
  Renderer::Describe(d);
  d.Field("points", &LineRenderer::_points).Field("width", &LineRenderer::_width);
  d.Field("startColour", &LineRenderer::_startColour).Field("endColour", &LineRenderer::_endColour);
}
REGISTER_TYPE(LineRenderer)

void LineRenderer::SetPoints(std::span<const Vector3> points) {
  _points.assign(points.begin(), points.end());
  _changed = true;
}

void LineRenderer::SetColours(const Colour& start, const Colour& end) {
  _startColour = start;
  _endColour = end;
  _changed = true;
}

void LineRenderer::SetWidth(float metres) {
  _width = metres;
  _changed = true;
}

Box LineRenderer::Bounds() const {
  if (_points.empty()) return {GetTransform().Position(), {}};
  Box bounds{_points[0], {}};
  for (const Vector3& point : _points) bounds.Grow(point);
  return bounds;
}

void LineRenderer::Collect(DrawList& list) {
  if (_points.size() < 2) return;
  if (std::exchange(_changed, false)) {
    LineMesh line;
    line.Add(_points, _width, _startColour, _endColour);
    line.MoveTo(_mesh);
  }
  static const Material plain = [] {
    Material material;
    material.shader = Shader::Clear;
    return material;
  }();
  Drawing drawing = Draw(_mesh);
  if (!drawing.material) drawing.material = &plain;
  drawing.facing = Facing::Line;
  list.items.push_back(drawing);
}

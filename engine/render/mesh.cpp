#include "engine/render/mesh.h"

#include <algorithm>
#include <span>

namespace {

template <class Points, class Place>
Box BoundsOf(const Points& points, Place place) {
  if (points.empty()) return {};
  Vector3 min = place(points[0]), max = min;
  for (const auto& point : points) {
    const Vector3 at = place(point);
    min = {std::min(min.x, at.x), std::min(min.y, at.y), std::min(min.z, at.z)};
    max = {std::max(max.x, at.x), std::max(max.y, at.y), std::max(max.z, at.z)};
  }
  return Box::FromMinMax(min, max);
}

}  // namespace

void Vertex::SetColour(const Colour& value) {
  const float parts[] = {value.r, value.g, value.b, value.a};
  for (int i = 0; i < 4; ++i) colour[i] = static_cast<uint8_t>(Clamp01(parts[i]) * 255 + 0.5f);
}

void Mesh::Recolour(int first, int end, const Colour& colour) {
  Vertex sample;
  sample.SetColour(colour);
  for (int i = first; i < end; ++i) std::copy_n(sample.colour, 4, _vertices[i].colour);
  ++_version;
}

void Mesh::Set(std::vector<Vertex> vertices, std::vector<uint32_t> indices, std::vector<Part> parts) {
  _bounds = BoundsOf(vertices, [](const Vertex& vertex) { return vertex.position; });
  if (parts.empty()) parts.push_back({0, static_cast<int>(indices.size())});
  for (Part& part : parts) {
    part.bounds = _bounds;
    if (parts.size() == 1) break;
    const std::span own(indices.data() + part.first, part.count);
    part.bounds = BoundsOf(own, [&](uint32_t index) { return vertices[index].position; });
  }
  _isPictured = std::all_of(vertices.begin(), vertices.end(), [](const Vertex& vertex) {
    return vertex.uv.x >= 0 && vertex.uv.x <= 1 && vertex.uv.y >= 0 && vertex.uv.y <= 1;
  });
  _vertices = std::move(vertices);
  _indices = std::move(indices);
  _parts = std::move(parts);
  ++_version;
}

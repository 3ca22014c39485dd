#include "engine/render/mesh.h"

#include <algorithm>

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
  if (parts.empty()) parts.push_back({0, static_cast<int>(indices.size())});
  Vector3 min = vertices.empty() ? Vector3() : vertices[0].position, max = min;
  for (const Vertex& vertex : vertices) {
    const Vector3& at = vertex.position;
    min = {std::min(min.x, at.x), std::min(min.y, at.y), std::min(min.z, at.z)};
    max = {std::max(max.x, at.x), std::max(max.y, at.y), std::max(max.z, at.z)};
  }
  _bounds = Box::FromMinMax(min, max);
  _isPictured = std::all_of(vertices.begin(), vertices.end(), [](const Vertex& vertex) {
    return vertex.uv.x >= 0 && vertex.uv.x <= 1 && vertex.uv.y >= 0 && vertex.uv.y <= 1;
  });
  _vertices = std::move(vertices);
  _indices = std::move(indices);
  _parts = std::move(parts);
  ++_version;
}

// Lines as strips that the shaders turn towards the camera (Facing::Line).
#pragma once

#include <span>

#include "engine/render/mesh.h"

class LineMesh {
 public:
  void Add(std::span<const Vector3> points, float width, const Colour& start, const Colour& end);
  void MoveTo(Mesh& mesh);

 private:
  std::vector<Vertex> _vertices;
  std::vector<uint32_t> _indices;
};

// Turns solids into triangles, with bevelled edges.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/render/mesh.h"
#include "engine/render/solid.h"

struct SolidLook {
  Colour colour = Colour::White;
  float bevel = 0.06f;  // width of the bevelled edges; less where a face has no room for it
  bool round = true;    // smooth shading of neighbouring faces that meet at a small angle
  float glow = 0;
  bool painted = false;
  float sway = 0;
  float shine = 0;
  float bulge = 0;  // shades faces as if they were domed; makes seams between solids visible
};

class SolidMesh {
 public:
  void Add(const Solid& solid, const SolidLook& look);
  std::vector<Vertex> vertices;
  std::vector<uint32_t> indices;
};

// What is to be drawn in one frame, gathered from all renderers.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/math/box.h"
#include "engine/math/matrix.h"
#include "engine/render/shader_parameters.h"

class Material;
class Mesh;
class MeshRenderer;

// How a mesh is turned towards the camera that sees it.
enum class Facing : uint8_t {
  Own,    // as its matrix says
  Spot,   // its x and y lie along the screen's, its place and size come from the matrix
  Line,   // a strip along each vertex's normal, widened by uv.x metres across the line of sight
  Streak  // its z lies along the matrix's, its x across the line of sight
};

// One of many things that a single Drawing shows.
struct Copy {
  Vector4 rows[3];  // of its matrix
  Colour colour;
};

// The mesh, the material, the copies and the sets of values must live until the frame is drawn.
struct Drawing {
  Mesh* mesh = nullptr;
  int part = 0;
  const Material* material = nullptr;     // none: a plain white solid
  const ShaderParameters* own = nullptr;  // count before the material's values
  Matrix4 matrix;
  std::span<const Copy> copies;   // in place of the matrix: the mesh is drawn for each of them, within the bounds
  Box bounds;                     // of all copies
  std::optional<Vector3> anchor;  // see-through things of one anchor are sorted as one; none: by their middles
  Colour tint = Colour::White;    // times _Color
  int layer = 0;
  int order = 0;
  Facing facing = Facing::Own;
  bool castsShadows = true, receivesShadows = true;
  uint8_t outline = 0;  // a solid with a dark line round its silhouette; those of one number count as one thing
};

class DrawList {
 public:
  std::vector<Drawing> items;
  std::vector<MeshRenderer*> still;  // among what is drawn: StaticBatching may take them in
};

constexpr float FlatBelow = 0.1f;  // half the height in metres of what throws no shadow worth drawing

// The box along the world's axes around a box that a matrix has moved.
Box Around(const Box& box, const Matrix4& matrix);

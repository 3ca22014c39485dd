// Everything to draw in one frame, collected from all renderers.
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

// How a mesh is turned towards the camera.
enum class Facing : uint8_t {
  Own,    // as its matrix says
  Spot,   // billboard: its x and y lie along the screen's, position and size come from the matrix
  Line,   // a strip along each vertex's normal, widened by uv.x metres across the line of sight
  Streak  // its z lies along the matrix's, its x across the line of sight
};

// One instance of a Drawing that shows many.
struct Copy {
  Vector4 rows[3];  // of its matrix
  Colour colour;
};

// The mesh, the material, the copies and the parameters must live until the frame is drawn.
struct Drawing {
  Mesh* mesh = nullptr;
  int part = 0;
  const Material* material = nullptr;     // null: a plain white solid
  const ShaderParameters* own = nullptr;  // override the material's; may be null
  Matrix4 matrix;
  std::span<const Copy> copies;   // if not empty, the mesh is drawn for each of them, in place of the matrix
  Box bounds;                     // of all copies
  std::optional<Vector3> anchor;  // transparent things that share it are sorted as one; default: the middle of bounds
  Colour tint = Colour::White;    // times _Color
  int layer = 0;
  int order = 0;
  Facing facing = Facing::Own;
  bool castsShadows = true, receivesShadows = true;
  uint8_t outline = 0;  // 0: none. Solids with the same number share one dark line around their silhouette
};

class DrawList {
 public:
  std::vector<Drawing> items;
  std::vector<MeshRenderer*> still;  // renderers that StaticBatching may merge
};

constexpr float FlatBelow = 0.1f;  // metres; things whose half height is less cast no shadow

// Returns the axis-aligned bounds of a transformed box.
Box Around(const Box& box, const Matrix4& matrix);

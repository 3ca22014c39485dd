// A mesh described in text as coloured solids. The same solids serve as collision shapes.
//
//   { "type": "Model", "parts": [
//       { "shape": "Box", "size": [2, 1, 4], "position": [0, 0.5, 0], "colour": "paint" },
//       { "shape": "Cylinder", "size": [0.8, 0.4, 0.8], "position": [1, 0.4, 1.3], "rotation": [0, 0, 90],
//         "colour": "rubber", "mirror": "xz" } ] }
#pragma once

#include <string>
#include <vector>

#include "engine/render/mesh.h"
#include "engine/render/solid.h"

class Description;
class Model;

struct ModelPart : SolidDefinition {
  static void Describe(Description& d);

  Ref<Model> model;  // instead of a shape: all parts of that model, scaled by the size
  Vector3 position;
  Quaternion rotation;
  std::string colour;    // a name of the level's palette, or "#RRGGBB"
  float bevel = 0.06f;   // width of the soft edges, in metres
  bool round = true;     // cylinders, cones and spheres are shaded as curved, not as faceted
  float glow = 0;        // 0 to 1: how much it shines by itself
  bool painted = false;  // takes the tint and the skin of what it belongs to
  bool collides = true;

  std::string mirror;  // "x", "z" or "xz": further copies on the other side of the model's middle
  int count = 1;       // copies in a row; each is moved by step and turned about the model's y axis from the last
  Vector3 step;
  float turn = 0;  // degrees
};

class Model : public Mesh {
 public:
  static void Describe(Description& d);
  void OnLoaded() override;

  void Add(ModelPart part);  // for code; ends with a call of OnLoaded

  // Convex bodies in the model's space, without those that nothing should bump into.
  const std::vector<Solid>& Solids() const { return _solids; }

  void UsePalette(const Palette* palette, int version) override;

 private:
  std::vector<ModelPart> _parts;
  std::vector<Solid> _solids;
  int _paletteVersion = -1;
};

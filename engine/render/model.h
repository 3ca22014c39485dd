// A mesh described in text as coloured solids. The same solids serve as collision shapes.
//
//   { "type": "Model", "parts": [
//       { "shape": "Box", "size": [2, 1, 4], "position": [0, 0.9, 0], "colour": "paint" },
//       { "shape": "Cylinder", "size": [0.8, 0.4, 0.8], "position": [1, 0.4, 1.3], "rotation": [0, 0, 90],
//         "colour": "rubber", "mirror": "xz" } ] }
#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/render/mesh.h"
#include "engine/render/solid.h"

class Description;
class Model;

struct ModelPart : SolidDefinition {
  static void Describe(Description& d);

  Ref<Model> model;  // in place of a shape: the whole model, scaled by the size
  Vector3 position;
  Quaternion rotation;
  std::string colour = "#FFFFFF";  // or a name in the level's palette
  float bevel = 0.06f;             // width of the soft edges, in metres
  bool round = true;               // smooth shading of curved bodies; otherwise faceted
  float glow = 0;                  // 0 to 1: emission
  float sway = 0;                  // 0 to 1: how far the wind moves it
  float shine = 0;                 // 0 to 1: reflectivity, if Atmosphere::polish is set: glass 1, paint 0.4
  bool painted = false;            // takes the tint and the skin of its object
  bool collides = true;

  // Copies. Each is the last one turned about the model's y axis (degrees), then moved by the step.
  int count = 1;
  Vector3 step;
  float turn = 0;
  enum class Mirror { none, x, z, xz };
  Mirror mirror = Mirror::none;  // repeats all of them, mirrored at the model's centre
};

const EnumMembers& MembersOf(ModelPart::Mirror);

class Model : public Mesh {
 public:
  static void Describe(Description& d);
  Model();
  ~Model() override;
  void OnLoaded() override;
  // For models made by code.
  void Build(std::vector<ModelPart> parts);

  // Convex collision shapes, in the model's space.
  std::vector<Solid> Solids() const;

  void MakeReady() override;  // builds its triangles
  void UsePalette(const Palette* palette, int version, Log& log) override;
  Mesh& In(Palette& palette, Log& log) override;

 private:
  struct Piece;
  struct NamedColour {
    std::string name;
    Colour now;
    int first, end;  // of the vertices
  };
  std::vector<Piece> MakePieces() const;
  void AddPart(const ModelPart& part, int number, std::vector<Piece>& to) const;
  Colour ColourOf(const NamedColour& named, const Palette* palette, Log& log) const;

  std::vector<ModelPart> _parts;
  float _bulge = 0;            // of all parts' faces: 0.2 for models seen from near; see SolidLook
  std::vector<Piece> _pieces;  // every copy of every part, until its triangles are made
  std::vector<NamedColour> _named;
  std::vector<PackedSolid> _solids;
  int _paletteVersion = -1;
  std::vector<std::pair<Ref<Palette>, std::unique_ptr<Mesh>>> _inOthers;
  bool _isReady = false;
};

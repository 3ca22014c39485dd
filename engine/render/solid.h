// Convex polyhedron. Models are made of them, for drawing and collision alike.
#pragma once

#include <vector>

#include "engine/math/box.h"
#include "engine/math/quaternion.h"
#include "engine/object/enum.h"

enum class Shape { Box, Wedge, Cylinder, Cone, Sphere, Prism, Dome };
inline const EnumMembers& MembersOf(Shape) {
  static const EnumMembers members{{"Box", 0},    {"Wedge", 1}, {"Cylinder", 2}, {"Cone", 3},
                                   {"Sphere", 4}, {"Prism", 5}, {"Dome", 6}};
  return members;
}

struct SolidDefinition {
  Shape shape = Shape::Box;
  Vector3 size{1, 1, 1};         // centred on the origin; a wedge rises towards +z, round bodies stand along y
  Vector2 taper{1, 1};           // width (x) and depth (z) of the top, as parts of the bottom's
  int sides = 20;                // of round bodies; a dome is the upper half of a sphere
  std::vector<Vector2> outline;  // of a prism from above (x, z), convex, either way round; scaled by the size
};

struct Solid {
  using Face = std::vector<int>;  // indices of corners in a ring; Cross(b - a, c - a) of three in a row points outwards

  std::vector<Vector3> corners;
  std::vector<Face> faces;

  // Box or Sphere if it is exactly that, with this size and pose, for callers that have a simpler form for it. Every
  // other body is a Prism, described by its corners alone.
  Shape shape = Shape::Prism;
  Vector3 size{1, 1, 1}, centre;
  Quaternion rotation;

  // Has no corners if a size is 0 or an outline is not convex.
  static Solid Make(const SolidDefinition& definition);

  void Scale(const Vector3& factors);  // negative ones mirror
  void Place(const Vector3& position, const Quaternion& turn);
  Box Bounds() const;
};

// Compact copy of a solid, in a third of the memory.
class PackedSolid {
 public:
  explicit PackedSolid(const Solid& solid);
  Solid Whole() const;

 private:
  Solid _rest;              // everything but its faces
  std::vector<int> _faces;  // for each face, the number of its corners and their indices
};

// A convex body with flat faces: what models are made of, for drawing and for collision alike.
#pragma once

#include <vector>

#include "engine/math/box.h"
#include "engine/math/matrix.h"
#include "engine/object/enum.h"

enum class Shape { Box, Wedge, Cylinder, Cone, Sphere, Prism };
inline const EnumMembers& MembersOf(Shape) {
  static const EnumMembers members{{"Box", 0}, {"Wedge", 1}, {"Cylinder", 2}, {"Cone", 3}, {"Sphere", 4}, {"Prism", 5}};
  return members;
}

struct SolidDefinition {
  Shape shape = Shape::Box;      // all centred on the origin
  Vector3 size{1, 1, 1};         // a wedge rises towards +z; cylinder, cone and prism stand along y
  Vector2 taper{1, 1};           // width (x) and depth (z) of the top, as parts of those of the bottom
  int sides = 16;                // of a cylinder, cone or sphere
  std::vector<Vector2> outline;  // of a prism from above: x and z, convex, either way round; fitted into the size
};

struct Solid {
  using Face = std::vector<int>;  // numbers of corners; Cross(b - a, c - a) of any three in a row points outwards

  std::vector<Vector3> corners;
  std::vector<Face> faces;

  // What the corners lie on exactly, for those who have a simpler form for boxes and spheres: a Box or Sphere of this
  // size at this pose. Any other body is a Prism, and its corners are all there is to know.
  Shape shape = Shape::Box;
  Vector3 size, centre;
  Quaternion rotation;

  static Solid Make(const SolidDefinition& definition);  // no corners when an outline is not convex or a size is 0

  // Moved, turned, scaled or mirrored.
  void Place(const Vector3& position, const Quaternion& turn);
  void Mirror(bool alongX, bool alongY, bool alongZ);
  Box Bounds() const;
};

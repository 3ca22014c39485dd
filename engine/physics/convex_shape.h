// A convex solid: a sphere, or a body with flat faces. A collider keeps its shapes in its object's space, and a copy of
// them placed in the world, against which everything is tested.
#pragma once

#include <limits>
#include <memory>
#include <span>
#include <vector>

#include "engine/math/box.h"
#include "engine/math/four.h"
#include "engine/math/quaternion.h"

class ConvexShape {
 public:
  struct Plane {
    Vector3 normal;    // outwards, of length 1
    float offset = 0;  // Dot(normal, p) for the points on it
    float Height(const Vector3& point) const { return Dot(normal, point) - offset; }
  };
  // How the corners of a body hang together; shared by all its copies.
  struct Edge {
    int from, to;             // corners
    int along, against = -1;  // the faces beside it: which run that way round, and the other way
  };
  struct Form {
    int corners;
    std::vector<std::vector<int>> faces;  // Cross(b - a, c - a) of any three corners in a row points outwards
    std::vector<Edge> edges;
  };

  static ConvexShape MakeSphere(const Vector3& centre, float radius);
  static ConvexShape MakeBox(const Vector3& centre, const Vector3& size);
  static ConvexShape MakeHull(std::span<const Vector3> points);  // empty when all lie in one plane
  // What lies below a triangle, so deep: one piece of a surface.
  static ConvexShape MakeSlab(const Vector3& a, const Vector3& b, const Vector3& c, float depth);
  static ConvexShape MakeBody(std::span<const Vector3> corners,
                              const std::vector<std::vector<int>>& faces);  // empty when flat

  bool IsEmpty() const { return !_form && _radius <= 0; }
  bool IsSphere() const { return !_form; }
  const Vector3& Centre() const { return _centre; }
  float Radius() const { return _radius; }  // of a sphere
  std::vector<Vector3> Corners() const;     // of a sphere: its centre
  // Up to FaceTowards for bodies alone.
  const Form& GetForm() const { return *_form; }
  int CornerCount() const { return _form->corners; }
  int FaceCount() const { return static_cast<int>(_form->faces.size()); }
  Vector3 Corner(unsigned i) const { return _corners[i / 4].At(i % 4); }
  Plane Face(unsigned i) const { return {_planes[i / 4].normals.At(i % 4), _planes[i / 4].offsets[i % 4]}; }
  // That corner and the next three; beyond the last one of all, that one again.
  const FourVectors& FourCorners(unsigned i) const { return _corners[i / 4]; }
  // Of a point above that face and the next three; beyond the last one of all, that one counts.
  Four HeightsAboveFour(unsigned face, const Vector3& point) const { return _planes[face / 4].Heights(point); }
  int FaceTowards(const Vector3& direction) const;  // which looks that way most
  int FaceBelow(const Vector3& point) const;        // above which the point is highest,
  float HighestAbove(const Vector3& point) const;   // and how high: below 0 inside

  // Makes this the other one, moved and turned. Uses the memory that it has.
  void Place(const ConvexShape& other, const Vector3& position, const Quaternion& rotation);

  Box Bounds() const;
  float InnerRadius() const { return _innerRadius; }   // how far it reaches from its centre at least
  float LowestCorner(const Vector3& direction) const;  // along the direction; of a sphere its centre
  bool Contains(const Vector3& point) const;
  Vector3 ClosestPoint(const Vector3& point) const;  // the point itself when it is inside
  // The surface point nearest to a point outside or inside, and the surface's direction there.
  struct Surface {
    Vector3 point, normal;
    float height;  // of the given point above the surface; below 0 inside
  };
  // Of a point that is farther away than `reach`, only that is found out.
  Surface NearestSurface(const Vector3& point, float reach = std::numeric_limits<float>::infinity()) const;
  // Where a ray from outside enters, at most `distance` away; the direction has length 1.
  bool Raycast(const Vector3& origin, const Vector3& direction, float& distance, Vector3& normal) const;

 private:
  struct FourPlanes {
    FourVectors normals;
    Four offsets{};
    Four Heights(const Vector3& point) const { return Dot(normals, point) - offsets; }
  };
  struct FacePoint {
    Vector3 position;
    float distance;  // squared
    bool isCorner = false;
  };

  void FindPlanes();
  FacePoint ClosestOnFace(int face, const Vector3& point) const;
  FacePoint ClosestOutside(int highest, const Vector3& point) const;

  Vector3 _centre;
  float _radius = 0, _innerRadius = 0;
  // Of a body; the last one is repeated until four are full.
  std::vector<FourVectors> _corners;
  std::vector<FourPlanes> _planes;
  std::shared_ptr<const Form> _form;  // none: a sphere
};

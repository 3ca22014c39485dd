// A convex solid: a sphere, or a body with flat faces. A collider keeps its shapes in its object's space, and a copy of
// them placed in the world, against which everything is tested.
#pragma once

#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "engine/math/box.h"
#include "engine/math/quaternion.h"
#include "engine/math/vector.h"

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
    std::vector<std::vector<int>> faces;  // Cross(b - a, c - a) of any three corners in a row points outwards
    std::vector<Edge> edges;
  };

  static ConvexShape MakeSphere(const Vector3& centre, float radius);
  static ConvexShape MakeBox(const Vector3& centre, const Vector3& size);
  static ConvexShape MakeHull(std::span<const Vector3> points);  // empty when all lie in one plane
  // What lies below a triangle, so deep: one piece of a surface.
  static ConvexShape MakeSlab(const Vector3& a, const Vector3& b, const Vector3& c, float depth);
  static ConvexShape MakeBody(std::vector<Vector3> corners, std::vector<std::vector<int>> faces);  // empty when flat

  bool IsEmpty() const { return _corners.empty(); }
  bool IsSphere() const { return !_form; }
  const Vector3& Centre() const { return _centre; }
  float Radius() const { return _radius; }  // of a sphere
  const std::vector<Vector3>& Corners() const { return _corners; }
  const std::vector<Plane>& Planes() const { return _planes; }  // one for each face
  const Form& GetForm() const { return *_form; }

  // Makes this the other one, moved and turned. Uses the memory that it has.
  void Place(const ConvexShape& other, const Vector3& position, const Quaternion& rotation);

  Box Bounds() const;
  float InnerRadius() const;  // how far it reaches from its centre at least
  bool Contains(const Vector3& point) const;
  Vector3 ClosestPoint(const Vector3& point) const;  // the point itself when it is inside
  // The surface point nearest to a point outside or inside, and the surface's direction there.
  struct Surface {
    Vector3 point, normal;
    float height;  // of the given point above the surface; below 0 inside
  };
  Surface NearestSurface(const Vector3& point) const;
  // Where a ray from outside enters, at most `distance` away; the direction has length 1.
  bool Raycast(const Vector3& origin, const Vector3& direction, float& distance, Vector3& normal) const;

 private:
  void FindPlanes();
  Vector3 ClosestOnFace(int face, const Vector3& point) const;

  Vector3 _centre;
  float _radius = 0;
  std::vector<Vector3> _corners;  // of a sphere: its centre
  std::vector<Plane> _planes;
  std::shared_ptr<const Form> _form;  // none: a sphere
};

// The shape in which an object meets others: solid, or a trigger that only notices them. All solid colliders at and
// below a RigidBody move as one with it; one without a body stands still or is moved by code.
#pragma once

#include <memory>
#include <vector>

#include "engine/math/box.h"
#include "engine/object/component.h"

class ConvexShape;
class Physics;
class RigidBody;

class Collider : public Component {
 public:
  static void Describe(Description& d);
  Collider();
  ~Collider() override;

  bool IsTrigger() const { return _trigger; }
  void SetTrigger(bool trigger);
  float Friction() const { return _friction; }  // that of a pair is the product
  void SetFriction(float friction) { _friction = friction; }
  float Bounce() const { return _bounce; }  // 0 to 1; of a pair the greater one counts
  void SetBounce(float bounce) { _bounce = bounce; }

  // The nearest body upward; none for a collider that stands for itself.
  RigidBody* Body() const;
  // All that follows holds for the transform of this moment, also while the collider is off.
  Box Bounds() const;
  Vector3 ClosestPoint(const Vector3& point) const;  // the point itself when it is inside

  void OnEnable() override;
  void OnDisable() override;
  void OnMoved() override;

 protected:
  // The solid bodies that it is made of, in the space of the object, at that scale. Those of size 0 are left out.
  virtual std::vector<ConvexShape> MakeShapes(const Vector3& scale) const = 0;
  void ShapeChanged();

 private:
  friend class Physics;
  struct Placement;  // where the simulation has it

  bool _trigger = false;
  float _friction = 0.5f;
  float _bounce = 0;
  mutable std::unique_ptr<Placement> _placement;
};

class SphereCollider final : public Collider {
 public:
  static void Describe(Description& d);
  float Radius() const { return _radius; }  // grows with the largest part of the object's scale
  void SetRadius(float radius);

 private:
  std::vector<ConvexShape> MakeShapes(const Vector3& scale) const override;
  float _radius = 0.5f;
};

class BoxCollider final : public Collider {
 public:
  static void Describe(Description& d);
  const Vector3& Centre() const { return _centre; }
  const Vector3& Size() const { return _size; }
  void SetBox(const Vector3& centre, const Vector3& size);

 private:
  std::vector<ConvexShape> MakeShapes(const Vector3& scale) const override;
  Vector3 _centre;
  Vector3 _size{1, 1, 1};
};

// The smallest convex body around some points.
class ConvexCollider final : public Collider {
 public:
  static void Describe(Description& d);
  const std::vector<Vector3>& Points() const { return _points; }
  void SetPoints(std::vector<Vector3> points);

 private:
  std::vector<ConvexShape> MakeShapes(const Vector3& scale) const override;
  std::vector<Vector3> _points;
};

// A surface of triangles, for ground that no solids can describe. Not for objects with a body.
class MeshCollider final : public Collider {
 public:
  static void Describe(Description& d);
  // Three numbers of points for each triangle; seen from outside they run clockwise.
  void SetMesh(std::vector<Vector3> points, std::vector<int> triangles);

 private:
  std::vector<ConvexShape> MakeShapes(const Vector3& scale) const override;
  std::vector<Vector3> _points;
  std::vector<int> _triangles;
};

// The shape in which an object meets others: solid, or a trigger that only notices them. All solid colliders at and
// below a RigidBody move as one with it. One without a body stands still, or pushes what is in its way when a clip, a
// tween or code moves it. A ball rolls over edges that are lower than two thirds of its radius.
#pragma once

#include <memory>
#include <vector>

#include "engine/math/box.h"
#include "engine/object/component.h"

class ConvexShape;
class Model;
class RigidBody;
struct PlacedCollider;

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

  // These two pass through each other and notice nothing, whatever their layers say.
  void Ignore(Collider& other, bool ignores = true);

  // The nearest body upward; none for a collider that stands for itself.
  RigidBody* Body() const;
  // All that follows holds for the transform of this moment, also while the collider is off.
  Box Bounds() const;
  Vector3 ClosestPoint(const Vector3& point) const;  // the point itself when it is inside
  std::vector<ConvexShape> Solids() const;           // what it is made of, in the world

  void OnEnable() override;
  void OnDisable() override;
  void OnMoved() override;

  // For the simulation.
  PlacedCollider& Placed() const { return *_placed; }
  // The solid bodies that it is made of, in the space of the object, at that scale. What has no size is left out.
  virtual std::vector<ConvexShape> MakeShapes(const Vector3& scale) const = 0;

 protected:
  void ShapeChanged();

 private:
  const PlacedCollider& PlacedNow() const;

  bool _trigger = false;
  float _friction = 0.5f;
  float _bounce = 0;
  std::unique_ptr<PlacedCollider> _placed;
};

class SphereCollider final : public Collider {
 public:
  static void Describe(Description& d);
  float Radius() const { return _radius; }  // grows with the largest part of the object's scale
  void SetRadius(float radius);

  std::vector<ConvexShape> MakeShapes(const Vector3& scale) const override;

 private:
  float _radius = 0.5f;
};

class BoxCollider final : public Collider {
 public:
  static void Describe(Description& d);
  const Vector3& Centre() const { return _centre; }
  const Vector3& Size() const { return _size; }
  void SetBox(const Vector3& centre, const Vector3& size);

  std::vector<ConvexShape> MakeShapes(const Vector3& scale) const override;

 private:
  Vector3 _centre;
  Vector3 _size{1, 1, 1};
};

// The solids of a model, or the smallest convex body around some points.
class ConvexCollider final : public Collider {
 public:
  static void Describe(Description& d);
  ConvexCollider();
  ~ConvexCollider() override;
  void SetModel(const Ref<Model>& model);
  void SetPoints(std::vector<Vector3> points);

  std::vector<ConvexShape> MakeShapes(const Vector3& scale) const override;

 private:
  Ref<Model> _model;
  std::vector<Vector3> _points;
};

// A surface of triangles, for ground that no solids can describe. Not for objects with a body.
class MeshCollider final : public Collider {
 public:
  static void Describe(Description& d);
  // Three numbers of points for each triangle; seen from outside they run clockwise.
  void SetMesh(std::vector<Vector3> points, std::vector<int> triangles);

  std::vector<ConvexShape> MakeShapes(const Vector3& scale) const override;

 private:
  std::vector<Vector3> _points;
  std::vector<int> _triangles;
};

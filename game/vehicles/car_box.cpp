#include "game/vehicles/car_box.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "engine/physics/convex_shape.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "game/effects/audio_collider.h"
#include "game/vehicles/car.h"

void CarBox::Measure(const Transform* physicsBody) {
  if (!physicsBody) return;
  const Transform& car = _car.GetTransform();
  std::optional<Box> box;
  for (Collider* collider : physicsBody->Object().FindAllDown<Collider>()) {
    for (const ConvexShape& solid : collider->Solids()) {
      for (const Vector3& corner : solid.Corners()) {
        const Box part{car.InverseTransformPoint(corner), Vector3::One * solid.Radius()};
        box ? box->Grow(part) : static_cast<void>(box = part);
      }
    }
  }
  if (!box) return;
  _bounds = *box;
  _reach = Length(box->centre) + Length(box->extents);
}

void CarBox::GenerateDebrisCollider() {
  SceneObject& object = SceneObject::Create("debris collider (generated)");
  object.SetParent(&_car.GetObject(), false);
  object.SetLayer(_car.GetApp().Part<Physics>().GetLayers().Number("rb collider"));
  RigidBody& body = object.Add<RigidBody>();
  body.SetGravity(false);
  body.SetKinematic(true);
  object.Add<BoxCollider>().SetBox(_bounds.centre, _bounds.Size());
  object.Add<AudioCollider>().Init(_car);
  object.SetActive(false);
  _debrisCollider = object;
}

// The debris collider is a tenth of a car's CPU cost, so it is active only near loose things.
void CarBox::OnFrame() {
  constexpr double TimeBetweenLooks = 0.1;
  constexpr float Reach = 7;  // metres: farther than any car gets until the next check
  const double now = _car.GetApp().clock.Now();
  if (!_debrisCollider || now < _nextLook) return;
  _nextLook = now + TimeBetweenLooks;
  auto& physics = _car.GetApp().Part<Physics>();
  const LayerMask loose = physics.GetLayers().TouchedBy(_debrisCollider->Layer());
  const bool isNear = physics.IsAnyInSphere(_car.GetTransform().Position(), Reach, loose, true);
  if (isNear != _debrisCollider->IsActive()) _debrisCollider->SetActive(isNear);
}

OBB CarBox::At(const Vector3& position, const Quaternion& rotation) const {
  return {position + rotation * _bounds.centre, _bounds.extents, rotation};
}

float CarBox::LowestPoint() const {
  constexpr float Room = 1.25f;
  const OBB box = At({}, _car.GetTransform().Rotation());
  const Vector3& half = box.extend;
  const float reach =
      std::fabs(box.WorldX().y) * half.x + std::fabs(box.WorldY().y) * half.y + std::fabs(box.WorldZ().y) * half.z;
  return -reach * Room;
}

Vector3 CarBox::ClosestPoint(const Vector3& point, bool precise) const {
  const Transform& transform = _car.GetTransform();
  const Vector3 position = precise ? _car.RigidBody().Position() : transform.Position();
  const Quaternion rotation = precise ? _car.RigidBody().Rotation() : transform.Rotation();
  return position + rotation * _bounds.ClosestPoint(Inverse(rotation) * (point - position));
}

bool CarBox::IsWithin(float distance, const Vector3& point, bool precise) const {
  const Vector3 position = precise ? _car.RigidBody().Position() : _car.GetTransform().Position();
  const float farthest = distance + _reach;
  if (LengthSquared(point - position) > farthest * farthest) return false;  // a cheap test that rejects most cars
  return LengthSquared(ClosestPoint(point, precise) - point) < distance * distance;
}

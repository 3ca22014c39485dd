#include "engine/physics/placed_collider.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "engine/physics/body_motion.h"
#include "engine/physics/collider.h"

namespace {

bool IsBeyondMeasure(const ConvexShape& shape) {
  constexpr float Largest = 1e5f;
  const Box box = shape.Bounds();
  return !(LengthSquared(box.centre) + LengthSquared(box.extents) < Largest * Largest);
}

}  // namespace

bool PlacedCollider::HasRightPieces() const {
  return _hasShapes && collider.GetTransform().Scale() == _scale && layer.Has(collider.GetObject().Layer());
}

void PlacedCollider::MakePieces() {
  if (!HasRightPieces()) {
    layer = LayerMask::Of(collider.GetObject().Layer());
    _scale = collider.GetTransform().Scale();
    _shapes = collider.MakeShapes(_scale);
    std::erase_if(_shapes, [](const ConvexShape& shape) { return shape.IsEmpty(); });
    if (std::erase_if(_shapes, IsBeyondMeasure) > 0) {
      const SceneObject& object = collider.GetObject();
      object.GetApp().log.Error("has a collider of a size with which nothing can be computed", object.Name());
    }
    _hasShapes = true;
  }
  pieces.resize(_shapes.size());
  for (Piece& piece : pieces) {
    piece.owner = this;
    piece.layer = layer;
  }
}

bool PlacedCollider::IsSomewhere() const {
  return IsReal(BodyPose{collider.GetTransform().Position(), collider.GetTransform().Rotation()});
}

void PlacedCollider::FindPlace() {
  const Transform& transform = collider.GetTransform();
  _place = {transform.Position(), transform.Rotation()};
  if (!isPart) return;
  const Transform& base = body->GetTransform();
  const Quaternion back = Inverse(base.Rotation());
  _place = {back * (_place.position - base.Position()), back * _place.rotation};
}

void PlacedCollider::Place() {
  const BodyPose base = isPart ? body->pose : BodyPose();
  const Vector3 position = base.position + base.rotation * _place.position;
  const Quaternion rotation = base.rotation * _place.rotation;
  for (size_t i = 0; i < pieces.size(); ++i) {
    pieces[i].shape.Place(_shapes[i], position, rotation);
    pieces[i].bounds = pieces[i].shape.Bounds();
  }
}

void PlacedCollider::Ignore(const PlacedCollider& other, bool ignores) {
  const int id = other.collider.InstanceId();
  std::erase(_ignored, id);
  if (ignores) _ignored.push_back(id);
}

bool PlacedCollider::Meets(const Piece& other) const {
  return touched.Meets(other.layer) &&
         (_ignored.empty() ||
          std::find(_ignored.begin(), _ignored.end(), other.owner->collider.InstanceId()) == _ignored.end());
}

int PlacedCollider::Party() const { return body && body->component ? body->number : number; }
Vector3 PlacedCollider::Travel() const { return body ? body->travel : Vector3::Zero; }

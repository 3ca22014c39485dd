#include "engine/physics/placed_collider.h"

#include <algorithm>

#include "engine/object/scene_object.h"
#include "engine/physics/body_motion.h"
#include "engine/physics/collider.h"

bool PlacedCollider::HasRightPieces() const {
  return _hasShapes && collider.GetTransform().Scale() == _scale && layer.Has(collider.GetObject().Layer());
}

void PlacedCollider::MakePieces() {
  if (!HasRightPieces()) {
    layer = LayerMask::Of(collider.GetObject().Layer());
    _scale = collider.GetTransform().Scale();
    _shapes = collider.MakeShapes(_scale);
    std::erase_if(_shapes, [](const ConvexShape& shape) { return shape.IsEmpty(); });
    _hasShapes = true;
  }
  pieces.resize(_shapes.size());
  for (Piece& piece : pieces) {
    piece.owner = this;
    piece.layer = layer;
  }
}

void PlacedCollider::Place() {
  const Transform& transform = collider.GetTransform();
  const Vector3 position = transform.Position();
  const Quaternion rotation = transform.Rotation();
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

int PlacedCollider::Party() const { return body ? body->number : number; }
Vector3 PlacedCollider::Travel() const { return body ? body->travel : Vector3::Zero; }

#include "engine/physics/placed_collider.h"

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

int PlacedCollider::Party() const { return body ? body->number : number; }
Vector3 PlacedCollider::Travel() const { return body ? body->travel : Vector3::Zero; }

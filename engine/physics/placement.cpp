#include "engine/physics/placement.h"

#include <algorithm>
#include <limits>

#include "engine/object/scene_object.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"

namespace {

size_t Lineage(const SceneObject* object) {
  size_t lineage = 0;
  for (; object; object = object->Parent()) lineage = lineage * 31 + std::hash<const void*>()(object);
  return lineage;
}

}  // namespace

// ---- Colliders

void Placement::Add(PlacedCollider& collider) {
  collider.home = this;
  collider.number = ++_lastNumber;
  collider.lineage = 0;
  NoteMoved(collider);
}

void Placement::Remove(PlacedCollider& collider) {
  if (!collider.home) return;
  Detach(collider);
  if (collider.isStale) std::erase(_stale, &collider);
  collider.isStale = false;
  collider.home = nullptr;
  collider.number = 0;
}

void Placement::NoteMoved(PlacedCollider& collider) {
  if (collider.isStale) return;
  collider.isStale = true;
  _stale.push_back(&collider);
}

void Placement::Refresh() {
  if (_stale.empty()) return;
  for (PlacedCollider* collider : _stale) Replace(*collider);
  _stale.clear();
  for (BodyMotion* body : _bodies) {
    if (body->boundsAreStale) FindBounds(*body);
  }
}

void Placement::Replace(PlacedCollider& collider) {
  collider.isStale = false;
  const size_t lineage = Lineage(&collider.collider.GetObject());
  if (lineage != collider.lineage || !collider.HasRightPieces()) {
    Detach(collider);
    collider.MakePieces();
    Attach(collider);
    collider.lineage = lineage;
  }
  collider.Place();
  if (collider.isPart) {
    collider.body->boundsAreStale = true;
    return;
  }
  BoundsTree& tree = collider.collider.IsTrigger() ? _triggerPieces : _fixed;
  for (Piece& piece : collider.pieces) tree.Put(piece.leaf, Stretched(piece.bounds, -collider.Travel()), &piece);
}

void Placement::Attach(PlacedCollider& collider) {
  for (Piece& piece : collider.pieces) piece.number = ++_lastNumber;
  RigidBody* body = collider.collider.Body();
  collider.body = body ? &body->Motion() : nullptr;
  collider.touched = _layers.TouchedBy(collider.collider.GetObject().Layer());
  if (collider.collider.IsTrigger()) {
    _triggers.push_back(&collider);
    _triggerLayers |= collider.layer;
  } else if (collider.body) {
    collider.isPart = true;
    collider.body->parts.push_back(&collider);
    collider.body->massIsStale = true;
  } else {
    _fixedLayers |= collider.layer;
  }
}

void Placement::Detach(PlacedCollider& collider) {
  BoundsTree& tree = collider.collider.IsTrigger() ? _triggerPieces : _fixed;
  for (Piece& piece : collider.pieces) tree.Remove(piece.leaf);
  if (collider.collider.IsTrigger()) std::erase(_triggers, &collider);
  if (collider.isPart) {
    std::erase(collider.body->parts, &collider);
    collider.body->massIsStale = collider.body->boundsAreStale = true;
  }
  collider.isPart = false;
  collider.body = nullptr;
}

// ---- Bodies

void Placement::Add(BodyMotion& body) {
  body.home = this;
  body.number = ++_lastNumber;
  body.meetingCount = 0;
  _bodies.push_back(&body);
  FindNewBodies(body.component.GetObject());
}

void Placement::Remove(BodyMotion& body) {
  if (!body.home) return;
  std::erase(_bodies, &body);
  _moving.Remove(body.leaf);
  body.home = nullptr;
  body.number = 0;
  FindNewBodies(body.component.GetObject());
}

// A body has come or gone: the colliders below may belong to another one now.
void Placement::FindNewBodies(const SceneObject& object) {
  for (Collider* collider : object.FindAllDown<Collider>(SceneObject::Search::All)) {
    PlacedCollider& placed = collider->Placed();
    if (!placed.home) continue;
    Detach(placed);
    placed.lineage = 0;
    NoteMoved(placed);
  }
}

void Placement::FindBounds(BodyMotion& body) {
  body.boundsAreStale = false;
  if (body.massIsStale) body.FindMass();
  bool isFirst = true;
  body.layers = body.touched = {};
  for (const PlacedCollider* part : body.parts) {
    body.layers |= part->layer;
    body.touched |= part->touched;
    for (const Piece& piece : part->pieces) {
      if (isFirst) body.bounds = piece.bounds;
      body.bounds.Grow(piece.bounds);
      isFirst = false;
    }
  }
  if (isFirst) return _moving.Remove(body.leaf);
  _moving.Put(body.leaf, Stretched(body.bounds, -body.travel), &body);
}

void Placement::Expect(BodyMotion& body, const Vector3& motion) {
  if (body.leaf) _moving.Put(body.leaf, Stretched(body.bounds, motion), &body);
}

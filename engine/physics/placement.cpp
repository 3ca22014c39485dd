#include "engine/physics/placement.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engine/math/four.h"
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
  MarkStale(collider);
}

void Placement::Remove(PlacedCollider& collider) {
  if (!collider.home) return;
  Detach(collider);
  TakeMotion(collider);
  if (collider.isStale) std::erase(_stale, &collider);
  collider.isStale = false;
  collider.home = nullptr;
  collider.number = 0;
}

void Placement::NoteMoved(PlacedCollider& collider) {
  if (_onlyShows || (collider.isPart && collider.body->isShowing)) {
    collider.collider.GetTransform().Position();  // without which the next move would not be told
    return;
  }
  if (collider.ownMotion) collider.ownMotion->NoteMoved();
  // Where both are of one object, the body has moved and the collider has not moved on it. Only what moves by itself
  // may also have been hung on another body.
  const SceneObject& object = collider.collider.GetObject();
  const bool isBodysOwn = collider.isPart && &collider.body->owner.GetObject() == &object;
  const bool isHungElsewhere = collider.ownMotion && collider.lineage != Lineage(&object);
  if (isBodysOwn && collider.HasRightPieces() && !isHungElsewhere) return;
  MarkStale(collider);
}

void Placement::MarkStale(PlacedCollider& collider) {
  if (collider.isStale) return;
  collider.isStale = true;
  _stale.push_back(&collider);
}

void Placement::PutInPlace() {
  for (BodyMotion* body : _moved) body->TakeFromTransform();
  for (BodyMotion* body : _moved) {
    if (!std::exchange(body->partsMoved, false)) continue;
    const TurnedAxes axes(body->pose.rotation);
    for (PlacedCollider* part : body->parts) part->Place(axes);
    body->boundsAreStale = true;
  }
  constexpr size_t Many = 100;  // a level was loaded
  const bool areMany = _stale.size() > Many;
  for (PlacedCollider* collider : _stale) Replace(*collider);
  _stale.clear();
  if (areMany) _fixed.Balance();
  // Whoever got a body only now is looked at again.
  auto isDone = [this](BodyMotion* body) {
    if (body->boundsAreStale) FindBounds(*body);
    return !(body->isNoted = body->partsMoved || body->transformMoved);
  };
  std::erase_if(_moved, isDone);
}

void Placement::Replace(PlacedCollider& collider) {
  collider.isStale = false;
  if (!collider.IsSomewhere()) {
    Detach(collider);
    collider.lineage = 0;
    return;
  }
  const size_t lineage = Lineage(&collider.collider.GetObject());
  const bool stoodHere = lineage == collider.lineage && !collider.body && collider.number <= _lastInStep;
  const bool isNew = lineage != collider.lineage || !collider.HasRightPieces();
  if (isNew) {
    Detach(collider);
    collider.MakePieces();
    Attach(collider);
    collider.lineage = lineage;
  }
  const BodyPose before = collider.Where();
  collider.FindPlace();
  if (stoodHere && before != collider.Where()) GiveMotion(collider, before);
  NoteChanged(collider);
  collider.Place();
  NoteChanged(collider);
  collider.placedIn = _steps;
  if (isNew) WakeAround(collider);
  if (collider.isPart) {
    NoteBounds(*collider.body);
    return;
  }
  BoundsTree& tree = collider.collider.IsTrigger() ? _triggerPieces : _fixed;
  for (Piece& piece : collider.pieces) tree.Put(piece.leaf, Stretched(piece.bounds, -collider.Travel()), &piece);
}

// What was placed stands still for most of the time: only when it moves for the first time it becomes a body.
void Placement::GiveMotion(PlacedCollider& collider, const BodyPose& before) {
  Detach(collider);
  collider.ownMotion = std::make_unique<BodyMotion>(collider.collider);
  Enter(*collider.ownMotion);
  collider.ownMotion->ComeFrom(before);
  Attach(collider);
  collider.FindPlace();
}

void Placement::TakeMotion(PlacedCollider& collider) {
  if (!collider.ownMotion) return;
  Leave(*collider.ownMotion);
  collider.ownMotion.reset();
}

void Placement::Attach(PlacedCollider& collider) {
  for (Piece& piece : collider.pieces) piece.number = ++_lastNumber;
  RigidBody* body = collider.collider.Body();
  if (body) TakeMotion(collider);
  collider.body = body ? &body->Motion() : collider.ownMotion.get();
  collider.touched = _layers.TouchedBy(collider.collider.GetObject().Layer());
  if (collider.collider.IsTrigger()) {
    _triggers.push_back(&collider);
    _triggerLayers |= collider.layer;
  } else if (collider.body) {
    collider.isPart = true;
    collider.collider.SetRiding(true);
    collider.body->parts.push_back(&collider);
    collider.body->massIsStale = true;
  } else {
    _fixedLayers |= collider.layer;
  }
}

void Placement::NoteChanged(const PlacedCollider& collider) {
  if (collider.isPart) return;
  _stirred[_steps % Calm] |= collider.layer;
  if (collider.collider.IsTrigger()) return;
  for (const Piece& piece : collider.pieces) {
    _around.Forget(piece.bounds);
    _below.Forget(piece.bounds);
  }
}

void Placement::Detach(PlacedCollider& collider) {
  NoteChanged(collider);
  WakeAround(collider);
  BoundsTree& tree = collider.collider.IsTrigger() ? _triggerPieces : _fixed;
  for (Piece& piece : collider.pieces) tree.Remove(piece.leaf);
  if (collider.collider.IsTrigger()) std::erase(_triggers, &collider);
  if (collider.isPart) {
    collider.collider.SetRiding(false);
    std::erase(collider.body->parts, &collider);
    collider.body->massIsStale = true;
    NoteBounds(*collider.body);
  }
  collider.isPart = false;
  collider.body = nullptr;
}

// ---- Bodies

void Placement::Add(BodyMotion& body) {
  Enter(body);
  FindNewBodies(body.owner.GetObject());
}

void Placement::Remove(BodyMotion& body) {
  if (!body.home) return;
  Leave(body);
  FindNewBodies(body.owner.GetObject());
}

void Placement::Enter(BodyMotion& body) {
  body.home = this;
  body.number = ++_lastNumber;
  body.meetingCount = 0;
  body.isNew = body.transformMoved = true;
  _bodies.push_back(&body);
  NoteMoved(body);
}

void Placement::Leave(BodyMotion& body) {
  Wake(body);
  std::erase(_bodies, &body);
  if (std::exchange(body.isNoted, false)) std::erase(_moved, &body);
  _moving.Remove(body);
  body.home = nullptr;
  body.number = 0;
}

// A body has come or gone: the colliders below may belong to another one now.
void Placement::FindNewBodies(const SceneObject& object) {
  for (Collider* collider : object.FindAllDown<Collider>(SceneObject::Search::All)) {
    PlacedCollider& placed = collider->Placed();
    if (!placed.home) continue;
    Detach(placed);
    placed.lineage = 0;
    MarkStale(placed);
  }
}

void Placement::NoteBounds(BodyMotion& body) {
  body.boundsAreStale = true;
  if (body.home) NoteMoved(body);
}

void Placement::FindBounds(BodyMotion& body) {
  body.boundsAreStale = false;
  if (body.massIsStale) body.FindMass();
  Four min = AllFour(std::numeric_limits<float>::infinity()), max = -min;
  body.layers = body.touched = {};
  for (const PlacedCollider* part : body.parts) {
    body.layers |= part->layer;
    body.touched |= part->touched;
    for (const Piece& piece : part->pieces) {
      min = Lesser(min, AsFour(piece.bounds.Min()));
      max = Greater(max, AsFour(piece.bounds.Max()));
    }
  }
  if (min[0] > max[0]) return _moving.Remove(body);
  body.bounds = Box::FromMinMax(AsVector(min), AsVector(max));
  _moving.Put(body, Stretched(body.bounds, -body.travel));
}

// ---- Rays

const std::vector<const Piece*>& Placement::FindOnRay(const Vector3& origin, const Vector3& direction, float length,
                                                      LayerMask layers, bool alsoTriggers) {
  _onRay.clear();
  auto add = [this](const Piece& piece) { _onRay.push_back(&piece); };
  const Box around = Stretched({origin, Vector3::Zero}, direction * std::min(length, BoundsTree::LongestRay));
  if (_below.Know(around)) {
    _below.ForEach(around, OnlyOn(layers, add));
  } else {
    _fixed.ForEachOnRay<const Piece>(origin, direction, length, OnlyOn(layers, add));
  }
  _moving.ForEach(around, layers, PartsOn(layers, add));
  if (alsoTriggers) _triggerPieces.ForEachOnRay<const Piece>(origin, direction, length, OnlyOn(layers, add));
  return _onRay;
}

// ---- Rest

void Placement::LetSleep(BodyMotion& body) {
  if (!std::exchange(body.isAsleep, true)) ++_sleepers;
}

void Placement::Wake(BodyMotion& body) {
  body.calmSteps = 0;
  if (!std::exchange(body.isAsleep, false)) return;
  --_sleepers;
  WakeNear(body.bounds, body.touched);
}

void Placement::WakeNear(const Box& box, LayerMask layers) {
  if (_sleepers == 0) return;
  _moving.ForEach(Stretched(box, Vector3::Zero, 0.05f), layers, [&](BodyMotion& body) {
    if (body.isAsleep) Wake(body);
  });
}

void Placement::WakeAround(const PlacedCollider& collider) {
  if (_sleepers == 0 || collider.collider.IsTrigger()) return;
  for (const Piece& piece : collider.pieces) WakeNear(piece.bounds, collider.touched);
}

void Placement::Expect(BodyMotion& body, const Vector3& motion) {
  if (body.place != BoxList<BodyMotion>::Nowhere) _moving.Put(body, Stretched(body.bounds, motion));
}

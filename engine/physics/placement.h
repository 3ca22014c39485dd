// Knows where the colliders and bodies of one App are. Owned by Physics; seen by the files of this folder alone.
#pragma once

#include <vector>

#include "engine/physics/body_motion.h"
#include "engine/physics/placed_collider.h"

class SceneObject;

class Placement {
 public:
  void Add(PlacedCollider& collider);
  void Remove(PlacedCollider& collider);
  void Add(BodyMotion& body);
  void Remove(BodyMotion& body);
  void NoteMoved(PlacedCollider& collider);

  // Puts everything where its transform is. Needed before anything below is asked.
  void Refresh();
  void Tidy();

  // Extends what is found of a body to where it is going.
  void Expect(BodyMotion& body, const Vector3& motion);

  const std::vector<BodyMotion*>& Bodies() const { return _bodies; }             // in the order of their numbers
  const std::vector<PlacedCollider*>& Triggers() const { return _triggerList; }  // likewise
  const BoundsTree& Fixed() const { return _fixed; }                             // pieces: solid, without a body
  const BoundsTree& Moving() const { return _moving; }                           // bodies
  const BoundsTree& TriggerPieces() const { return _triggers; }

 private:
  void Replace(PlacedCollider& collider);
  void Attach(PlacedCollider& collider);
  void Detach(PlacedCollider& collider);
  void FindNewBodies(const SceneObject& object);
  void FindBounds(BodyMotion& body);

  std::vector<BodyMotion*> _bodies;
  std::vector<PlacedCollider*> _triggerList;
  std::vector<PlacedCollider*> _stale;
  BoundsTree _fixed, _moving, _triggers;
  int _lastNumber = 0;
};

// What a component is told when its object, or the body that it is part of, touches something solid.
//
// Contacts are told to both sides, triggers to the one that carries the trigger: to the collider's own object, and to
// that of its body. All colliders of a body count as one, so a car of six colliders begins once and ends once. The
// calls come after the simulation, ends first, then beginnings, then stays. Who was destroyed neither gets nor causes
// an end; who was only switched off does both, and is told of ends even while it is off, so that nobody stays on its
// lists.
#pragma once

#include <span>

#include "engine/math/vector.h"

class Collider;
class RigidBody;

struct ContactPoint {
  Vector3 position;
  Collider* own;
  Collider* other;
};

// Valid during the call alone.
struct Contact {
  Collider& collider;                    // of the other side: that of the first point
  RigidBody* body;                       // the other side's; none for what stands by itself
  std::span<const ContactPoint> points;  // at least one
  Vector3 relativeVelocity;              // the other's less the own, before the impact
};

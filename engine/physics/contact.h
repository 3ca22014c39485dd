// What a component is told when its object, or the body that it is part of, touches something solid.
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

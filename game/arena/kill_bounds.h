// The room in which an arena is played; who leaves it is lost.
#pragma once

#include "engine/math/box.h"
#include "engine/object/component.h"

class Description;

class KillBounds : public Component {
 public:
  static void Describe(Description& d);
  const Box& Bounds() const { return _bounds; }  // in the world

 private:
  Box _bounds{Vector3::Zero, {100, 100, 100}};
};

// An axis-aligned box, as content writes it.
#pragma once

#include "engine/math/box.h"

class Description;

struct Area {
  static void Describe(Description& d);
  operator Box() const { return {centre, size / 2}; }

  Vector3 centre;
  Vector3 size;
};

// The room in which an arena is played; who leaves it is lost.
#pragma once

#include "engine/object/component.h"
#include "game/arena/area.h"

class KillBounds : public Component {
 public:
  static void Describe(Description& d);
  Box Bounds() const { return _bounds; }

  void OnStart() override { Start(Watch()); }

 private:
  Routine Watch();
  void KillOutside() const;

  Area _bounds{{}, {200, 200, 200}};
  float _killDistanceBufferSquared = 100;  // so far outside a car still lives
};

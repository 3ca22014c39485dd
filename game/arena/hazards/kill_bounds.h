// The bounds of an arena. Cars that leave them are destroyed.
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
  float _killDistanceBufferSquared = 100;  // square of the distance outside at which a car still survives
};

// Components that keep marks and effects at the same apparent size on all screens.
#pragma once

#include "engine/object/component.h"

class Camera;
class Description;

// For objects in the arena.
class SteadySize : public Component {
 public:
  static void Describe(Description& d);
  static float On(const Camera& camera);  // scale for such objects
  void OnLateFrame() override;
};

// For effects on the canvas: keeps their size relative to its elements.
class CanvasSize : public Component {
 public:
  static void Describe(Description& d);
  void OnEnable() override { OnLateFrame(); }
  void OnLateFrame() override;  // the screen may have been turned
};

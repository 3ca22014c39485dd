// Marks and effects that are as large on all screens, whatever those show.
#pragma once

#include "engine/object/component.h"

class Camera;
class Description;

// In the arena.
class SteadySize : public Component {
 public:
  static void Describe(Description& d);
  static float On(const Camera& camera);  // the scale of such marks
  void OnLateFrame() override;
};

// On the screen itself: it keeps its size beside the buttons and letters there.
class CanvasSize : public Component {
 public:
  static void Describe(Description& d);
  void OnEnable() override { OnLateFrame(); }
  void OnLateFrame() override;  // the screen may have been turned
};

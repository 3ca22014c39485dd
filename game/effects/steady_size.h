// Shows a mark in the arena as large on all screens, however much of the arena they show.
#pragma once

#include "engine/object/component.h"

class Camera;
class Description;

class SteadySize : public Component {
 public:
  static void Describe(Description& d);
  static float On(const Camera& camera);  // the scale of such marks
  void OnLateFrame() override;
};

// How much life a car has left, as a bar with a notch for each bit of health; armour lies over it.
#pragma once

#include "engine/math/colour.h"
#include "engine/object/component.h"

class Description;
class SceneObject;

class LifeBar : public Component {
 public:
  static void Describe(Description& d);

  // With more than the most it has armour. snap: without an animation.
  void SetHealth(int current, int max, bool snap);
  const Colour& HealthColour() const { return _colour; }
  bool IsWeak() const { return _shown < 0.4f; }

 private:
  void Show(float life);

  // Set in its template.
  Ref<SceneObject> _life, _armour;  // as long as their x scale says
  Ref<SceneObject> _shield;         // beside the bar of who has armour
  Ref<SceneObject> _notches;        // holds them
  Colour _healthy{0.37f, 0.9f, 0.29f}, _wounded{1, 0.82f, 0.2f}, _dying{1, 0.25f, 0.2f};

  float _shown = 1;        // in parts of the most it may have: above 1 is armour
  float _notchLength = 0;  // metres from one to the next
  Colour _colour = Colour::White;
};

// Draws a dark line round all solids of its object and of those below it, taken as one: so it stands out on every
// ground. Where something else hides it, it shines through.
#pragma once

#include "engine/object/component.h"

class Description;

class Silhouette : public Component {
 public:
  static void Describe(Description& d);
  void OnEnable() override { SetOutline(_joins ? Numbers + 1 : 1 + InstanceId() % Numbers); }
  void OnDisable() override { SetOutline(0); }

 private:
  // Few of them do: neighbours seldom share one, and parts of one number are drawn together.
  static constexpr int Numbers = 5;
  void SetOutline(int number);

  bool _joins = false;  // with all others that do: no line runs between them, as for things that lie in heaps
};

// Draws a dark outline around all solids at and below its object, taken as one, so that it stands out on every ground.
// Where something else hides them, they shine through.
#pragma once

#include "engine/object/component.h"

class Description;

class Silhouette : public Component {
 public:
  static void Describe(Description& d);
  void OnEnable() override { SetOutline(_joins ? Numbers + 1 : 1 + InstanceId() % Numbers); }
  void OnDisable() override { SetOutline(0); }

 private:
  // Things with the same number are drawn together, but have no line between them. With a few numbers, neighbours
  // seldom share one.
  static constexpr int Numbers = 5;
  void SetOutline(int number);

  bool _joins = false;  // shares one outline with all others that join, for things that lie in heaps
};

// Scales its object down if it is wider than the parent's rectangle, as on upright screens.
#pragma once

#include "engine/object/component.h"

class Description;

class ShrinkToFit : public Component {
 public:
  static void Describe(Description&) {}
  void OnEnable() override { OnFrame(); }
  void OnFrame() override;
};

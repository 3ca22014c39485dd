// Makes its object smaller where the parent's rectangle is narrower than its own, as on screens that are held upright.
#pragma once

#include "engine/object/component.h"

class Description;

class ShrinkToFit : public Component {
 public:
  static void Describe(Description&) {}
  void OnEnable() override { OnFrame(); }
  void OnFrame() override;
};

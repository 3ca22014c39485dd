// Chooses by the screen's size whether its canvas scales with the screen's width or height.
#pragma once

#include "engine/math/curve.h"
#include "engine/object/component.h"

class Description;

class ScreenMatchSetter : public Component {
 public:
  static void Describe(Description& d);
  void OnCreate() override;

 private:
  bool _useHeight = true;                                // uses the screen's height, else its width
  Curve _resolutionToMatch, _relativeResolutionToMatch;  // by pixels; by the fraction of the reference size
  bool _useRelativeToReference = false;
};

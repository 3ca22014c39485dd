// Beside a canvas: chooses by the screen's size whether its width or its height keeps its units.
#pragma once

#include "engine/math/curve.h"
#include "engine/object/component.h"

class Description;

class ScreenMatchSetter : public Component {
 public:
  static void Describe(Description& d);
  void OnCreate() override;

 private:
  bool _useHeight = true;                                // the height counts, else the width
  Curve _resolutionToMatch, _relativeResolutionToMatch;  // by pixels, and by parts of the canvas's own reference
  bool _useRelativeToReference = false;
};

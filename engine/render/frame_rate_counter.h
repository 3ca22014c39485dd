// Shows in a corner of the screen how many frames were drawn in the last second.
#pragma once

#include "engine/object/component.h"
#include "engine/render/font.h"
#include "engine/render/material.h"

class FrameRateCounter : public Component {
 public:
  static void Describe(Description& d);
  void OnLateFrame() override;

 private:
  void Count();

  Ref<Font> _font;  // none: the default font
  Mesh _mesh;
  Material _material;
  double _since = 0;
  int _frames = 0, _rate = 0;
};

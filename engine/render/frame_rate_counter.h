// Shows in a corner of the screen how many frames were drawn in the last second.
#pragma once

#include "engine/object/component.h"
#include "engine/render/text_mesh.h"

class FrameRateCounter : public Component {
 public:
  static void Describe(Description& d);
  void OnLateFrame() override;
  int Rate() const { return _rate; }  // frames in the last whole second
  float Milliseconds() const;         // from the frame before to this one

 private:
  void Count();

  Ref<Font> _font;  // null: the default font
  TextMesh _letters;
  double _since = 0;
  int _frames = 0, _rate = 0;
};

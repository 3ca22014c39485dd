// Shows in a corner of the screen how many frames are drawn in a second.
#pragma once

#include <memory>

#include "engine/object/component.h"
#include "engine/render/font.h"

class FrameRateCounter : public Component {
 public:
  static void Describe(Description& d);
  void OnLateFrame() override;

 private:
  Ref<Font> _font;
  std::unique_ptr<Mesh> _mesh;
  std::unique_ptr<class Material> _material;
  double _since = 0;
  int _frames = 0;
};

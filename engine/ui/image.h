// A picture or a plain rectangle on a canvas.
#pragma once

#include "engine/math/colour.h"
#include "engine/render/texture.h"
#include "engine/render/values.h"
#include "engine/ui/screen_element.h"

class Image : public ScreenElement {
 public:
  static void Describe(Description& d);

  Colour colour = Colour::White;  // times the picture's
  Ref<Texture> picture;

 protected:
  void Collect(DrawList& list) override;

 private:
  ValueSet _values;
};

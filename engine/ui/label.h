// A plain text on a canvas, halfway up its rectangle, at its left, in its middle or at its right.
#pragma once

#include <string>

#include "engine/render/text_mesh.h"
#include "engine/ui/screen_element.h"

class Label : public ScreenElement {
 public:
  static void Describe(Description& d);

  // Setting what is already set costs nothing.
  const std::string& Text() const { return _text; }
  void SetText(std::string_view text) { _text = text; }

  Colour colour = Colour::White;
  float size = 32;  // units of the canvas; capital letters are 0.7 times as high

 protected:
  void Collect(DrawList& list) override;

 private:
  std::string _text;
  TextAlignment _alignment = TextAlignment::Centre;
  bool _outlined = true;
  Ref<Font> _font;  // none: the default font
  TextMesh _letters;
};

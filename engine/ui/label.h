// A plain text on a canvas, halfway up its rectangle, at its left, in its middle or at its right.
#pragma once

#include <string>

#include "engine/render/font.h"
#include "engine/render/values.h"
#include "engine/ui/screen_element.h"

class Label : public ScreenElement {
 public:
  static void Describe(Description& d);

  // Setting what is already set costs nothing.
  const std::string& Text() const { return _text; }
  void SetText(std::string_view text);

  Colour colour = Colour::White;
  float size = 32;  // units of the canvas; capital letters are 0.7 times as high

 protected:
  void Collect(DrawList& list) override;

 private:
  void Update();  // brings the mesh up to date

  std::string _text;
  TextAlignment _alignment = TextAlignment::Centre;
  bool _outlined = true;
  Ref<Font> _font;       // none: the default font
  Mesh _mesh;            // at size 1
  int _generation = -1;  // of the font's letters that the mesh shows; -1: out of date
  ValueSet _values;
};

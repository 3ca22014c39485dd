// A text in the world, readable when seen along its object's forward axis.
#pragma once

#include <string>

#include "engine/render/renderer.h"
#include "engine/render/text_mesh.h"

class WorldText : public Renderer {
 public:
  static void Describe(Description& d);
  WorldText() { castsShadows = false; }

  // May contain markup (see RichText), whose colours are tinted by the text's own. Setting the same text again costs
  // nothing.
  const std::string& Text() const { return _text; }
  void SetText(std::string_view text) { _text = text; }
  const Colour& GetColour() const { return _colour; }
  void SetColour(const Colour& colour) { _colour = colour; }
  float Size() const { return _size; }  // metres; capital letters are 0.7 times as high
  void SetSize(float size) { _size = size; }

  void SetLiteral(bool on) { _literal = on; }  // shows markup as text, for what players have written

  float Width() const;  // metres, before the object's scale
  Box Bounds() const override;

 protected:
  void Collect(DrawList& list) override;

 private:
  const TextLayout& Lay() const { return _letters.Lay(GetApp(), _text, Look()); }
  TextLook Look() const { return {_alignment, _outlined, _font, _literal}; }
  Matrix4 Place() const;

  std::string _text;
  Colour _colour = Colour::White;
  float _size = 1;
  TextAlignment _alignment = TextAlignment::Centre;
  bool _outlined = true, _literal = false;
  Ref<Font> _font;  // null: the default font
  mutable TextMesh _letters;
};

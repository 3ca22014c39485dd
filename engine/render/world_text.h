// A text that stands in the world, readable for who looks along its object's forward axis.
#pragma once

#include <memory>
#include <string>

#include "engine/render/font.h"
#include "engine/render/renderer.h"

class WorldText : public Renderer {
 public:
  static void Describe(Description& d);

  // Setting what is already set costs nothing.
  const std::string& Text() const { return _text; }
  void SetText(std::string_view text);
  const Colour& GetColour() const { return _colour; }
  void SetColour(const Colour& colour);
  float Size() const { return _size; }  // metres from line to line, about
  void SetSize(float size);
  TextAlignment Alignment() const { return _alignment; }
  void SetAlignment(TextAlignment alignment);

  float Width();  // metres
  Box Bounds() const override;

 protected:
  void Collect(DrawList& list) override;

 private:
  void Update() const;

  std::string _text;
  Colour _colour = Colour::White;
  Colour _outline{0, 0, 0, 0.6f};
  float _size = 1;
  TextAlignment _alignment = TextAlignment::Centre;
  Ref<Font> _font;
  mutable std::unique_ptr<Mesh> _mesh;
  mutable float _width = 0;
  mutable bool _changed = true;
};

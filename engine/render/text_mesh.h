// The letters of one text as a mesh at size 1, with the material that shows them.
#pragma once

#include <string>

#include "engine/render/font.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"

struct TextLook {
  TextAlignment alignment = TextAlignment::Centre;
  bool outlined = true;
  Ref<Font> font;  // none: the default font
};

class TextMesh {
 public:
  TextMesh() { material.shader = Shader::Text; }

  // Before each use; costs nothing while all is as it was. False when there is nothing to be seen.
  bool Update(App& app, const std::string& text, const TextLook& look);

  Mesh mesh;
  Material material;
  float width = 0;

 private:
  void Fill(const TextLayout& layout, bool outlined);

  std::string _text;
  TextLook _look;
  Ref<Texture> _letters;
};

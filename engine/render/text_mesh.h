// The letters of one text as a mesh at size 1, for the material TextureAtlas::Look.
#pragma once

#include <string>

#include "engine/render/font.h"
#include "engine/render/mesh.h"
#include "engine/render/rich_text.h"

struct TextLook {
  TextAlignment alignment = TextAlignment::Centre;
  bool outlined = true;
  Ref<Font> font;        // null: the default font
  bool literal = false;  // shows markup as text
};

class TextMesh {
 public:
  // Both are cached while their arguments stay the same. Without a font there are no letters.
  const TextLayout& Lay(App& app, const std::string& text, const TextLook& look);
  // Brings the mesh up to date. Returns false if there is nothing to draw.
  bool Update(App& app, const std::string& text, const TextLook& look);

  Mesh mesh;

 private:
  void Fill(TextureAtlas& atlas);

  std::string _text;
  RichText _rich;
  TextLook _look;
  TextLayout _layout;
  int _filledAt = 0;  // version of the atlas; 0: some letters are missing
};

// A font with others to fall back on. Measuring needs no graphics context.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/enum.h"
#include "engine/render/mesh.h"
#include "engine/render/texture.h"

class Description;

enum class TextAlignment { Left, Centre, Right };
inline const EnumMembers& MembersOf(TextAlignment) {
  static const EnumMembers members{{"Left", 0}, {"Centre", 1}, {"Right", 2}};
  return members;
}

// Where each letter of a text stands. Measures are parts of the font's size; the origin is the left, middle or right of
// the whole block, halfway up.
struct TextLayout {
  struct Letter {
    int character;  // place in the text's bytes of what it shows
    Vector2 min, max;
    Vector2 uvMin, uvMax;
  };
  std::vector<Letter> letters;
  float width = 0, height = 0;
};

class Font : public Asset {
 public:
  static void Describe(Description& d);
  Font();
  ~Font();
  void OnLoaded() override;

  // UTF-8; "\n" begins a new line.
  TextLayout Lay(std::string_view text, TextAlignment alignment = TextAlignment::Centre);
  float LineHeight() const;

  // The letters that have been laid out so far, as distances from their outlines.
  Texture& Letters();

 private:
  struct Face;
  struct Atlas;

  std::string _file;  // below the content folder
  std::vector<Ref<Font>> _fallbacks;
  std::unique_ptr<Face> _face;
  std::unique_ptr<Atlas> _atlas;
};

// A mesh for the Text shader: one unit high letters at size 1.
void FillTextMesh(Mesh& mesh, const TextLayout& layout, float size, const Colour& colour);

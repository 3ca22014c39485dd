// A font with others to fall back on, each read when a text first needs it: few texts need more than one, and some are
// large. Measuring needs no graphics context.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/vector.h"
#include "engine/object/enum.h"
#include "engine/render/texture_atlas.h"

class App;
class Description;
struct Glyph;

enum class TextAlignment { Left, Centre, Right };
inline const EnumMembers& MembersOf(TextAlignment) {
  static const EnumMembers members{{"Left", 0}, {"Centre", 1}, {"Right", 2}};
  return members;
}

// Where each letter of a text stands. Measures are parts of the font's size. The origin is the left end, the middle or
// the right end of the lines, halfway up the capital letters of the middle line.
struct TextLayout {
  struct Letter {
    int character;  // place of its first byte in the text
    Vector2 min, max;
    Glyph* glyph;  // the same for all letters of one shape
  };
  std::vector<Letter> letters;
  float width = 0, height = 0;
};

class Font : public Asset {
 public:
  static void Describe(Description& d);
  static constexpr const char* DefaultPath = "fonts/default";
  // Of those who name none; there may be none.
  static Font* Default(App& app);

  Font();
  ~Font() override;
  void MakeReady() override;                                   // its file
  bool SetFile(std::shared_ptr<const std::string_view> file);  // false when it is no font

  // UTF-8; "\n" begins a new line.
  TextLayout Lay(std::string_view text, TextAlignment alignment = TextAlignment::Centre);
  float LineHeight();

  // Draws it at its first use. None while the atlas takes no more letters: the next frame brings it.
  static TextureAtlas::Place PlaceOf(Glyph& glyph, TextureAtlas& atlas);
  // Draws what is missing of a text. False while some of it has to wait: whoever shows it waits too, for nobody should
  // see a text with holes.
  static bool IsDrawn(const std::vector<TextLayout::Letter>& letters, TextureAtlas& atlas);

 private:
  friend struct Glyph;
  struct Face;
  struct Run;
  bool Has(char32_t character);
  Face* FaceFor(char32_t character);
  bool PrefersSigns() const;
  std::vector<Run> Split(std::string_view text);
  static Glyph& FindGlyph(Face& face, unsigned index);
  static float AddRun(const Run& run, std::string_view text, float x, float y, TextLayout& layout);

  std::string _file;  // below the content folder
  float _bolder = 0;  // by what part of its size all strokes are widened, to go with heavier fonts beside it
  std::vector<Ref<Font>> _fallbacks;
  Ref<Font> _signs;                   // has the say over Chinese signs
  std::vector<std::string> _signsIn;  // in these languages
  bool _isReady = false;
  std::unique_ptr<Face> _face;
};

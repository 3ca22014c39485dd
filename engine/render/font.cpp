#include "engine/render/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb-ft.h>
#include <hb.h>

#include <algorithm>
#include <map>

#include "engine/content/assets.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/distance_field.h"

namespace {

constexpr int Size = 48;  // pixels at which letters are drawn into the texture
constexpr int TextureWidth = 2048, LeastHeight = 256, MostHeight = 1024;  // of the letters' texture

// The character that begins at this byte, and the place of the next. A byte that begins none counts as one by itself.
char32_t Next(std::string_view text, size_t& at) {
  const auto lead = static_cast<unsigned char>(text[at++]);
  const int more = lead >= 0xf0 ? 3 : lead >= 0xe0 ? 2 : lead >= 0xc0 ? 1 : 0;
  char32_t character = more ? lead & (0x3f >> more) : lead;
  for (int i = 0; i < more && at < text.size() && (text[at] & 0xc0) == 0x80; ++i) {
    character = character << 6 | (text[at++] & 0x3f);
  }
  return character;
}

}  // namespace

struct Font::Face {
  std::string bytes;  // FreeType reads from them as long as it lives
  FT_Library library = nullptr;
  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;

  ~Face() {
    if (shaper) hb_font_destroy(shaper);
    if (library) FT_Done_FreeType(library);
  }
  float Measure(FT_Pos units) const { return static_cast<float>(units) / (64.0f * Size); }
};

struct Font::Glyph {
  Vector2 min, max, uvMin, uvMax;  // relative to the pen
};

// Letters stand in rows; each row is as high as its highest letter.
struct Font::Shelf {
  std::map<std::pair<const Face*, unsigned>, Glyph> glyphs;
  int x = 1, y = 1, height = 0;
  int textureHeight = LeastHeight;
};

struct Font::Run {
  Face* face;
  size_t first, end;
};

void Font::Describe(Description& d) { d.Field("file", &Font::_file).Field("fallbacks", &Font::_fallbacks); }
REGISTER_TYPE(Font)

Font* Font::Default(App& app) { return app.Part<Assets>().Load<Font>(DefaultPath).Get(); }

Font::Font() : _shelf(std::make_unique<Shelf>()), _letters(std::make_unique<Texture>()) {}
Font::~Font() = default;

void Font::OnLoaded() {
  Assets& assets = GetApp().Part<Assets>();
  auto bytes = assets.ReadFile(_file);
  if (!bytes || !SetFile(std::move(*bytes))) assets.Report(Path(), "\"" + _file + "\" is no font");
}

bool Font::SetFile(std::string bytes) {
  auto face = std::make_unique<Face>();
  face->bytes = std::move(bytes);
  const auto* start = reinterpret_cast<const FT_Byte*>(face->bytes.data());
  if (FT_Init_FreeType(&face->library)) return false;
  if (FT_New_Memory_Face(face->library, start, static_cast<FT_Long>(face->bytes.size()), 0, &face->face)) return false;
  if (FT_Set_Pixel_Sizes(face->face, 0, Size)) return false;
  face->shaper = hb_ft_font_create_referenced(face->face);
  hb_ft_font_set_load_flags(face->shaper, FT_LOAD_NO_HINTING);
  _face = std::move(face);
  return true;
}

float Font::LineHeight() const { return _face ? _face->Measure(_face->face->size->metrics.height) : 1; }

// Stretches of one font each: the first in the list that has the character. Spaces stay with what they follow.
std::vector<Font::Run> Font::Split(std::string_view text) {
  std::vector<Run> runs;
  for (size_t at = 0; at < text.size();) {
    const size_t first = at;
    const char32_t character = Next(text, at);
    Face* face = _face.get();
    if (character == ' ' && !runs.empty()) {
      face = runs.back().face;
    } else if (!FT_Get_Char_Index(face->face, character)) {
      for (const Ref<Font>& other : _fallbacks) {
        if (!other || !other->_face || !FT_Get_Char_Index(other->_face->face, character)) continue;
        face = other->_face.get();
        break;
      }
    }
    if (runs.empty() || runs.back().face != face) runs.push_back({face, first, at});
    runs.back().end = at;
  }
  return runs;
}

const Font::Glyph& Font::FindGlyph(Face& face, unsigned index) {
  auto [place, isNew] = _shelf->glyphs.try_emplace({&face, index});
  Glyph& glyph = place->second;
  if (!isNew) return glyph;
  FT_GlyphSlot slot = face.face->glyph;
  if (FT_Load_Glyph(face.face, index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return glyph;
  if (slot->outline.n_points == 0 || FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) return glyph;

  const FT_Bitmap& bitmap = slot->bitmap;
  const DistanceField field =
      DistanceField::Of(bitmap.buffer, static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows), bitmap.pitch);
  const int width = field.width, height = field.height;
  if (_shelf->x + width + 1 > TextureWidth) {
    _shelf->y += _shelf->height + 1;
    _shelf->x = 1;
    _shelf->height = 0;
  }
  if (_shelf->y + height + 1 > _shelf->textureHeight) {  // full: begin anew, with more room where there is some
    *_shelf = {.textureHeight = std::min(2 * _shelf->textureHeight, MostHeight)};
    ++_generation;
    _letters->SetPixels({});
    return FindGlyph(face, index);
  }
  Picture picture = _letters->TakePixels();
  if (picture.pixels.empty()) picture = {TextureWidth, _shelf->textureHeight, {}};
  picture.pixels.resize(4 * static_cast<size_t>(TextureWidth) * _shelf->textureHeight);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      picture.pixels[4 * ((_shelf->y + height - 1 - y) * TextureWidth + _shelf->x + x) + 3] =
          field.pixels[y * width + x];
    }
  }
  _letters->SetPixels(std::move(picture));

  const float scale = 1.0f / Size;
  glyph.min = Vector2{static_cast<float>(slot->bitmap_left - DistanceField::Border),
                      static_cast<float>(slot->bitmap_top + DistanceField::Border - height)} *
              scale;
  glyph.max = glyph.min + Vector2{static_cast<float>(width), static_cast<float>(height)} * scale;
  auto uv = [&](int x, int y) {
    return Vector2{static_cast<float>(x) / TextureWidth,
                   static_cast<float>(y) / static_cast<float>(_shelf->textureHeight)};
  };
  glyph.uvMin = uv(_shelf->x, _shelf->y);
  glyph.uvMax = uv(_shelf->x + width, _shelf->y + height);
  _shelf->x += width + 1;
  _shelf->height = std::max(_shelf->height, height);
  return glyph;
}

float Font::AddRun(const Run& run, std::string_view text, float x, float y, TextLayout& layout) {
  hb_buffer_t* buffer = hb_buffer_create();
  hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), static_cast<unsigned>(run.first),
                     static_cast<int>(run.end - run.first));
  hb_buffer_guess_segment_properties(buffer);
  hb_shape(run.face->shaper, buffer, nullptr, 0);
  unsigned count;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
  for (unsigned i = 0; i < count; ++i) {
    const Glyph& glyph = FindGlyph(*run.face, infos[i].codepoint);
    const Vector2 pen{x + run.face->Measure(positions[i].x_offset), y + run.face->Measure(positions[i].y_offset)};
    if (glyph.max != glyph.min) {
      layout.letters.push_back(
          {static_cast<int>(infos[i].cluster), pen + glyph.min, pen + glyph.max, glyph.uvMin, glyph.uvMax});
    }
    x += run.face->Measure(positions[i].x_advance);
  }
  hb_buffer_destroy(buffer);
  return x;
}

TextLayout Font::Lay(std::string_view text, TextAlignment alignment) {
  if (!_face) return {};
  TextLayout layout;
  // When the texture begins anew on the way, the first letters' places no longer hold.
  for (int tries = 0, generation = -1; tries < 4 && generation != _generation; ++tries) {
    generation = _generation;
    layout = LayOnce(text, alignment);
  }
  return layout;
}

TextLayout Font::LayOnce(std::string_view text, TextAlignment alignment) {
  TextLayout layout;
  const float lineHeight = LineHeight(), capital = 0.7f;
  const auto lines = static_cast<float>(std::count(text.begin(), text.end(), '\n') + 1);
  float y = (lines - 1) / 2 * lineHeight - capital / 2;
  const float share = alignment == TextAlignment::Left ? 0 : alignment == TextAlignment::Centre ? 0.5f : 1;
  for (size_t start = 0; start <= text.size(); y -= lineHeight) {
    const size_t end = std::min(text.find('\n', start), text.size());
    const size_t firstLetter = layout.letters.size();
    float x = 0;
    for (Run run : Split(text.substr(start, end - start))) {
      run.first += start;
      run.end += start;
      x = AddRun(run, text, x, y, layout);
    }
    for (size_t i = firstLetter; i < layout.letters.size(); ++i) {
      layout.letters[i].min.x -= x * share;
      layout.letters[i].max.x -= x * share;
    }
    layout.width = std::max(layout.width, x);
    start = end + 1;
  }
  layout.height = lines * lineHeight;
  return layout;
}

void FillTextMesh(Mesh& mesh, const TextLayout& layout, float size, const Colour& colour, bool outlined) {
  std::vector<Vertex> vertices;
  std::vector<uint32_t> indices;
  // All outlines come before all letters, for a letter's outline reaches over its neighbours.
  for (bool outline : {true, false}) {
    if (outline && !outlined) continue;
    for (const TextLayout::Letter& letter : layout.letters) {
      const uint32_t first = static_cast<uint32_t>(vertices.size());
      for (int corner = 0; corner < 4; ++corner) {
        const bool right = corner & 1, top = corner & 2;
        Vertex vertex;
        vertex.position = {(right ? letter.max.x : letter.min.x) * size, (top ? letter.max.y : letter.min.y) * size, 0};
        vertex.normal = Vector3::Back;
        vertex.uv = {right ? letter.uvMax.x : letter.uvMin.x, top ? letter.uvMax.y : letter.uvMin.y};
        vertex.SetColour(colour);
        vertex.glow = outline ? 255 : 0;
        vertices.push_back(vertex);
      }
      indices.insert(indices.end(), {first, first + 2, first + 1, first + 1, first + 2, first + 3});
    }
  }
  mesh.Set(std::move(vertices), std::move(indices));
}

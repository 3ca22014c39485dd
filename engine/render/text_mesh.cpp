#include "engine/render/text_mesh.h"

#include "engine/object/app.h"

const TextLayout& TextMesh::Lay(App& app, const std::string& text, const TextLook& look) {
  Font* font = look.font ? look.font.Get() : Font::Default(app);
  const bool isSame = text == _text && look.alignment == _look.alignment && look.outlined == _look.outlined &&
                      look.literal == _look.literal;
  if (isSame && font == _look.font) return _layout;
  _text = text;
  _look = {look.alignment, look.outlined, font, look.literal};
  _rich = look.literal ? RichText{text, {{0, {}}}} : RichText::Read(text);
  _layout = font ? font->Lay(_rich.text, look.alignment) : TextLayout();
  _filledAt = 0;
  return _layout;
}

bool TextMesh::Update(App& app, const std::string& text, const TextLook& look) {
  if (Lay(app, text, look).letters.empty()) return false;
  TextureAtlas& atlas = app.Part<TextureAtlas>();
  if (_filledAt != atlas.Version()) Fill(atlas);
  return !mesh.Indices().empty();
}

void TextMesh::Fill(TextureAtlas& atlas) {
  std::vector<Vertex> vertices;
  std::vector<uint32_t> indices;
  const bool isDrawn = Font::IsDrawn(_layout.letters, atlas);
  _filledAt = isDrawn ? atlas.Version() : 0;
  if (!isDrawn) return mesh.Set({}, {});
  // All outlines come before all letters, since an outline overlaps its neighbours.
  for (bool outline : {true, false}) {
    if (outline && !_look.outlined) continue;
    for (const TextLayout::Letter& letter : _layout.letters) {
      const TextureAtlas::Place place = Font::PlaceOf(*letter.glyph, atlas);
      if (!place) continue;
      const uint32_t first = static_cast<uint32_t>(vertices.size());
      const Colour colour = _rich.StyleAt(static_cast<size_t>(letter.character)).colour.value_or(Colour::White);
      for (int corner = 0; corner < 4; ++corner) {
        const bool right = corner & 1, top = corner & 2;
        Vertex vertex;
        vertex.position = {right ? letter.max.x : letter.min.x, top ? letter.max.y : letter.min.y, 0};
        vertex.normal = Vector3::Back;
        vertex.uv = {right ? place.max.x : place.min.x, top ? place.max.y : place.min.y};
        vertex.SetColour(colour);
        vertex.glow = outline ? 255 : 0;
        vertex.page = place.page;
        vertices.push_back(vertex);
      }
      indices.insert(indices.end(), {first, first + 2, first + 1, first + 1, first + 2, first + 3});
    }
  }
  mesh.Set(std::move(vertices), std::move(indices));
}

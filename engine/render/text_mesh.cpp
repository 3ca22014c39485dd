#include "engine/render/text_mesh.h"

bool TextMesh::Update(App& app, const std::string& text, const TextLook& look) {
  Font* font = look.font ? look.font.Get() : Font::Default(app);
  if (!font) return false;
  const bool isSame = text == _text && look.alignment == _look.alignment && look.outlined == _look.outlined;
  if (!isSame || font != _look.font || &font->Letters() != _letters) {
    _text = text;
    _look = {look.alignment, look.outlined, font};
    const TextLayout layout = font->Lay(text, look.alignment);
    width = layout.width;
    Fill(layout, look.outlined);
    _letters = &font->Letters();
    material.values.Set(ValueIdOf("_MainTex"), _letters.Get());
  }
  return !mesh.Indices().empty();
}

void TextMesh::Fill(const TextLayout& layout, bool outlined) {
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
        vertex.position = {right ? letter.max.x : letter.min.x, top ? letter.max.y : letter.min.y, 0};
        vertex.normal = Vector3::Back;
        vertex.uv = {right ? letter.uvMax.x : letter.uvMin.x, top ? letter.uvMax.y : letter.uvMin.y};
        vertex.glow = outline ? 255 : 0;
        vertices.push_back(vertex);
      }
      indices.insert(indices.end(), {first, first + 2, first + 1, first + 1, first + 2, first + 3});
    }
  }
  mesh.Set(std::move(vertices), std::move(indices));
}

#include "engine/render/world_text.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/draw_list.h"

void WorldText::Describe(Description& d) {
  using T = WorldText;
  Renderer::Describe(d);
  d.Field("text", &T::_text).Field("colour", &T::_colour).Field("size", &T::_size);
  d.Field("alignment", &T::_alignment).Field("outlined", &T::_outlined).Field("font", &T::_font);
}
REGISTER_TYPE(WorldText)

WorldText::WorldText() {
  castsShadows = false;
  _material.shader = Shader::Text;
}

void WorldText::SetText(std::string_view text) {
  if (text == _text) return;
  _text = text;
  _generation = -1;
}

void WorldText::SetAlignment(TextAlignment alignment) {
  if (alignment == _alignment) return;
  _alignment = alignment;
  _generation = -1;
}

void WorldText::Update() const {
  if (!_font) _font = Font::Default(GetApp());
  if (!_font || _generation == _font->Generation()) return;
  const TextLayout layout = _font->Lay(_text, _alignment);
  FillTextMesh(_mesh, layout, 1, Colour::White, _outlined);
  _width = layout.width;
  _generation = _font->Generation();
}

Matrix4 WorldText::Place() const {
  return GetTransform().LocalToWorld() * Matrix4::TRS({}, Quaternion::Identity, Vector3::One * _size);
}

float WorldText::Width() const {
  Update();
  return _width * _size;
}

Box WorldText::Bounds() const {
  Update();
  return Around(_mesh.Bounds(), Place());
}

void WorldText::Collect(DrawList& list) {
  Update();
  if (!_font || _mesh.Indices().empty()) return;
  _material.values.Set(ValueIdOf("_MainTex"), &_font->Letters());
  Drawing drawing = Draw(_mesh);
  drawing.material = &_material;
  drawing.matrix = Place();
  drawing.tint = _colour;
  list.items.push_back(drawing);
}

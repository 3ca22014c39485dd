#include "engine/ui/label.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/draw_list.h"
#include "engine/render/material.h"
#include "engine/ui/rect_transform.h"

void Label::Describe(Description& d) {
  ScreenElement::Describe(d);
  d.Field("text", &Label::_text).Field("colour", &Label::colour).Field("size", &Label::size);
  d.Field("alignment", &Label::_alignment).Field("outlined", &Label::_outlined).Field("font", &Label::_font);
}
REGISTER_TYPE(Label)

void Label::SetText(std::string_view text) {
  if (text == _text) return;
  _text = text;
  _generation = -1;
}

void Label::Update() {
  if (!_font) _font = Font::Default(GetApp());
  if (!_font || _generation == _font->Generation()) return;
  FillTextMesh(_mesh, _font->Lay(_text, _alignment), 1, Colour::White, _outlined);
  _generation = _font->Generation();
  _values.Set(ValueIdOf("_MainTex"), &_font->Letters());
}

void Label::Collect(DrawList& list) {
  static const Material letters = [] {
    Material material;
    material.shader = Shader::Text;
    return material;
  }();
  Update();
  if (!_font || _mesh.Indices().empty()) return;
  const float share = _alignment == TextAlignment::Left ? 0 : _alignment == TextAlignment::Centre ? 0.5f : 1;
  const Vector2 at = Rectangle()->Min() + Scale(Rectangle()->Size(), {share, 0.5f});
  Drawing drawing;
  drawing.mesh = &_mesh;
  drawing.material = &letters;
  drawing.own = &_values;
  drawing.matrix =
      GetTransform().LocalToWorld() * Matrix4::TRS({at.x, at.y, 0}, Quaternion::Identity, Vector3::One * size);
  drawing.tint = colour;
  list.items.push_back(drawing);
}

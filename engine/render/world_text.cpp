#include "engine/render/world_text.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/draw_list.h"

void WorldText::Describe(Description& d) {
  using T = WorldText;
  Renderer::Describe(d);
  d.Field("text", &T::_text).Field("colour", &T::_colour).Field("size", &T::_size);
  d.Field("alignment", &T::_alignment).Field("outlined", &T::_outlined).Field("font", &T::_font);
  d.Field("literal", &T::_literal);
}
REGISTER_TYPE(WorldText)

Matrix4 WorldText::Place() const {
  return GetTransform().LocalToWorld() * Matrix4::TRS({}, Quaternion::Identity, Vector3::One * _size);
}

float WorldText::Width() const { return Lay().width * _size; }

Box WorldText::Bounds() const {
  const TextLayout& layout = Lay();
  Box bounds;
  for (const auto& letter : layout.letters) {
    for (const Vector2& corner : {letter.min, letter.max}) bounds.Grow(Vector3{corner.x, corner.y, 0});
  }
  return Around(bounds, Place());
}

void WorldText::Collect(DrawList& list) {
  if (!_letters.Update(GetApp(), _text, Look())) return;
  Drawing drawing = Draw(_letters.mesh);
  drawing.material = &GetApp().Part<TextureAtlas>().Look();
  drawing.matrix = Place();
  drawing.tint = _colour;
  list.items.push_back(drawing);
}

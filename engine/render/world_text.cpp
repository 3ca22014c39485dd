#include "engine/render/world_text.h"

#include "engine/object/describe.h"
#include "engine/render/draw_list.h"

void WorldText::Describe(Description& d) {
  using T = WorldText;
  Renderer::Describe(d);
  d.Field("text", &T::_text).Field("colour", &T::_colour).Field("size", &T::_size);
  d.Field("alignment", &T::_alignment).Field("outlined", &T::_outlined).Field("font", &T::_font);
}
REGISTER_TYPE(WorldText)

bool WorldText::Update() const { return _letters.Update(GetApp(), _text, {_alignment, _outlined, _font}); }

Matrix4 WorldText::Place() const {
  return GetTransform().LocalToWorld() * Matrix4::TRS({}, Quaternion::Identity, Vector3::One * _size);
}

float WorldText::Width() const {
  Update();
  return _letters.width * _size;
}

Box WorldText::Bounds() const {
  Update();
  return Around(_letters.mesh.Bounds(), Place());
}

void WorldText::Collect(DrawList& list) {
  if (!Update()) return;
  Drawing drawing = Draw(_letters.mesh);
  drawing.material = &_letters.material;
  drawing.matrix = Place();
  drawing.tint = _colour;
  list.items.push_back(drawing);
}

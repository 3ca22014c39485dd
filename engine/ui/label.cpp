#include "engine/ui/label.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/draw_list.h"
#include "engine/ui/rect_transform.h"

void Label::Describe(Description& d) {
  ScreenElement::Describe(d);
  d.Field("text", &Label::_text).Field("colour", &Label::colour).Field("size", &Label::size);
  d.Field("alignment", &Label::_alignment).Field("outlined", &Label::_outlined).Field("font", &Label::_font);
}
REGISTER_TYPE(Label)

void Label::Collect(DrawList& list) {
  if (!_letters.Update(GetApp(), _text, {_alignment, _outlined, _font})) return;
  const float share = _alignment == TextAlignment::Left ? 0 : _alignment == TextAlignment::Centre ? 0.5f : 1;
  const Vector2 at = Rectangle()->Min() + Scale(Rectangle()->Size(), {share, 0.5f});
  Drawing drawing;
  drawing.mesh = &_letters.mesh;
  drawing.material = &GetApp().Part<Sheet>().Look();
  drawing.matrix =
      GetTransform().LocalToWorld() * Matrix4::TRS({at.x, at.y, 0}, Quaternion::Identity, Vector3::One * size);
  drawing.tint = colour;
  list.items.push_back(drawing);
}

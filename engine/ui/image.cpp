#include "engine/ui/image.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/draw_list.h"
#include "engine/render/sheet.h"
#include "engine/ui/canvases.h"
#include "engine/ui/rect_transform.h"

void Image::Describe(Description& d) {
  ScreenElement::Describe(d);
  d.Field("colour", &Image::colour).Field("picture", &Image::picture);
}
REGISTER_TYPE(Image)

void Image::Collect(DrawList& list) {
  static const ValueId mainTexture = ValueIdOf("_MainTex");
  const Vector2 &min = Rectangle()->Min(), &size = Rectangle()->Size();
  _values.Set(mainTexture, picture.Get());
  Drawing drawing;
  drawing.mesh = &GetApp().Part<Canvases>()._square;
  drawing.material = &GetApp().Part<Sheet>().Look();
  drawing.own = &_values;
  drawing.matrix =
      GetTransform().LocalToWorld() * Matrix4::TRS({min.x, min.y, 0}, Quaternion::Identity, {size.x, size.y, 1});
  drawing.tint = colour;
  list.items.push_back(drawing);
}

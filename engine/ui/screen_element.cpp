#include "engine/ui/screen_element.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/ui/canvases.h"
#include "engine/ui/rect_transform.h"

void ScreenElement::Describe(Description& d) {
  FIELDS(d, ScreenElement, takesHits);
  d.Field("colour", &ScreenElement::_colour);
}

void ScreenElement::SetColour(const Colour& colour) {
  if (colour == _colour) return;
  _colour = colour;
  LooksNew();
}

void ScreenElement::OnEnable() { GetApp().Part<Canvases>().CountElement(); }
void ScreenElement::OnDisable() { GetApp().Part<Canvases>().CountElement(); }

void ScreenElement::LooksNew() const {
  ++_changes;
  GetApp().Part<Canvases>().CountLook();
}

void ScreenElement::TakesOtherRoom() const {
  ++_changes;
  GetApp().Part<Canvases>().CountSize();
}

RectTransform* ScreenElement::Rectangle() const {
  if (!_rectangle) _rectangle = GetObject().Find<RectTransform>();
  return _rectangle;
}

void ClickArea::Describe(Description& d) { ScreenElement::Describe(d); }
REGISTER_TYPE(ClickArea)

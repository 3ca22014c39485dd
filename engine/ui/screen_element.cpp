#include "engine/ui/screen_element.h"

#include "engine/object/describe.h"
#include "engine/ui/click_area.h"
#include "engine/ui/rect_transform.h"

void ScreenElement::Describe(Description& d) { d.Field("takesHits", &ScreenElement::takesHits); }

RectTransform* ScreenElement::Rectangle() const {
  if (!_rectangle) _rectangle = GetObject().Find<RectTransform>();
  return _rectangle;
}

void ClickArea::Describe(Description& d) { ScreenElement::Describe(d); }
REGISTER_TYPE(ClickArea)

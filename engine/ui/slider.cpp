#include "engine/ui/slider.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/ui/canvas.h"

void Slider::Describe(Description& d) {
  d.Field("value", &Slider::_value).Field("min", &Slider::_min).Field("max", &Slider::_max);
  d.Field("whole", &Slider::_whole).Field("handle", &Slider::_handle).Field("filled", &Slider::_filled);
}
REGISTER_TYPE(Slider)

void Slider::SetValue(float value) {
  value = std::clamp(_whole ? std::round(value) : value, _min, std::max(_min, _max));
  if (value == _value) return;
  _value = value;
  Show();
  OnChanged(value);
}

void Slider::Follow(const Pointer& pointer) {
  const auto* own = GetObject().Find<RectTransform>();
  const auto* canvas = GetObject().FindUp<Canvas>();
  const auto local = own && canvas ? ScreenToLocal(*own, pointer.position, canvas->camera.Get()) : std::nullopt;
  if (local) SetValue(Lerp(_min, _max, InverseLerp(own->Min().x, own->Min().x + own->Size().x, local->x)));
}

void Slider::Show() const {
  const float share = InverseLerp(_min, _max, _value);
  if (_handle) _handle->SetAnchors({share, _handle->AnchorMin().y}, {share, _handle->AnchorMax().y});
  if (_filled) _filled->SetAnchors({0, _filled->AnchorMin().y}, {share, _filled->AnchorMax().y});
}

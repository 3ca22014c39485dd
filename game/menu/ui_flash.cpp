#include "game/menu/ui_flash.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/time/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"

REGISTER_TYPE(UIFlashImage)
REGISTER_TYPE(UIFlashText)

namespace {

Tween FadeAway(ScreenElement& element, float seconds) {
  auto& tweens = element.GetApp().Part<Tweens>();
  auto alpha = [&element] { return element.GetColour().a; };
  auto show = [&element](float alpha) {
    const Colour& colour = element.GetColour();
    element.SetColour({colour.r, colour.g, colour.b, alpha});
  };
  tweens.Kill(&element);
  show(1);
  return tweens.To(&element, alpha, show, 0, seconds);
}

}  // namespace

void UIFlashImage::Describe(Description& d) {
  using T = UIFlashImage;
  FIELDS(d, T, _image, _time, _flashWhenStart, _loops, _easeType);
  d.Operation("Flash", &T::Flash);
}

void UIFlashImage::OnStart() {
  if (_flashWhenStart) Flash();
}
void UIFlashImage::Flash() {
  if (!_image) _image = GetObject().Find<Image>();
  FadeAway(*_image, _time).Ease(_easeType).Loop(_loops);
}

void UIFlashText::Describe(Description& d) {
  using T = UIFlashText;
  FIELDS(d, T, _text, _time, _showtime, _easeType);
  d.Operation("Flash", &T::Flash);
}

void UIFlashText::Flash() {
  if (!_text) _text = GetObject().Find<Label>();
  FadeAway(*_text, _time).Ease(_easeType).Delay(_showtime);
}

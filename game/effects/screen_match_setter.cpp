#include "game/effects/screen_match_setter.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/screen.h"
#include "engine/ui/canvas.h"

REGISTER_TYPE(ScreenMatchSetter)

void ScreenMatchSetter::Describe(Description& d) {
  FIELDS(d, ScreenMatchSetter, _useHeight, _resolutionToMatch, _relativeResolutionToMatch, _useRelativeToReference);
}

void ScreenMatchSetter::OnCreate() {
  Canvas* canvas = GetObject().Find<Canvas>();
  if (!canvas) return;
  const Screen& screen = GetApp().Part<Screen>();
  const auto size = static_cast<float>(_useHeight ? screen.Height() : screen.Width());
  canvas->match =
      _useRelativeToReference
          ? _relativeResolutionToMatch.Evaluate(size / (_useHeight ? canvas->reference.y : canvas->reference.x))
          : _resolutionToMatch.Evaluate(size);
}

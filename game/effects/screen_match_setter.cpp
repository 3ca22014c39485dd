#include "game/effects/screen_match_setter.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/screen.h"
#include "engine/ui/canvas.h"

REGISTER_TYPE(ScreenMatchSetter)

void ScreenMatchSetter::Describe(Description& d) {
  using T = ScreenMatchSetter;
  d.Field("_useHeight", &T::_useHeight).Field("_resolutionToMatch", &T::_resolutionToMatch);
  d.Field("_relativeResolutionToMatch", &T::_relativeResolutionToMatch);
  d.Field("_useRelativeToReference", &T::_useRelativeToReference);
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

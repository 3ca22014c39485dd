#include "game/ui_framework/ui_key_hint.h"

#include <algorithm>

#include "engine/input/input.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/ui/image.h"

REGISTER_TYPE(UIKeyHint)

namespace {
PerApp<bool> usesFingers;
}

void UIKeyHint::Describe(Description& d) { d.Field("_button", &UIKeyHint::_button); }

void UIKeyHint::OnFrame() {
  const Input& input = GetApp().Part<Input>();
  const auto& touches = input.Touches();
  const bool isTouched =
      std::any_of(touches.begin(), touches.end(), [](auto& one) { return one.source != Input::Mouse; });
  const bool isTyped = input.IsHeld(Key::Left) || input.IsHeld(Key::Right) || input.IsHeld(Key::Space);
  if (isTouched || isTyped) usesFingers = isTouched;
  Image& image = *GetObject().Find<Image>();
  if (!_key) _key = image.Picture();
  const Ref<Texture>& picture = *usesFingers ? _button : _key;
  image.SetEnabled(static_cast<bool>(picture));
  if (picture) image.SetPicture(picture.Get());
}

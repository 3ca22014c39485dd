#include "game/ui_framework/ui_key_click.h"

#include <algorithm>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/ui/pointers.h"

REGISTER_TYPE(UIKeyClick)

void UIKeyClick::Describe(Description& d) { FIELDS(d, UIKeyClick, _keys, _button); }

void UIKeyClick::OnFrame() {
  const Input& input = GetApp().Part<Input>();
  const bool isPressed = std::any_of(_keys.begin(), _keys.end(), [&](Key key) { return input.WasPressed(key); });
  if (isPressed) GetApp().Part<Pointers>().Submit(_button ? *_button : GetObject());
}

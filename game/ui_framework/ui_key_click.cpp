#include "game/ui_framework/ui_key_click.h"

#include "engine/input/input.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/ui/pointers.h"

REGISTER_TYPE(UIKeyClick)

void UIKeyClick::OnFrame() {
  const Input& input = GetApp().Part<Input>();
  if (!input.WasPressed(Key::Space) && !input.WasPressed(Key::Enter)) return;
  for (ClickHandler* button : GetObject().FindAll<ClickHandler>()) button->OnSubmit();
}

#include "game/ui_framework/ui_key_hint.h"

#include "engine/input/input.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/ui/image.h"

REGISTER_TYPE(UIKeyHint)

void UIKeyHint::Describe(Description& d) {
  FIELDS(d, UIKeyHint, _button);
  d.ForShow();
}

void UIKeyHint::OnFrame() {
  Image& image = *GetObject().Find<Image>();
  if (!_key) _key = image.Picture();
  const Ref<Texture>& picture = GetApp().Part<Input>().UsesFingers() ? _button : _key;
  image.SetEnabled(static_cast<bool>(picture));
  if (picture) image.SetPicture(picture.Get());
  for (SceneObject* letter : GetObject().Children()) letter->SetActive(picture == _key);
}

#include "game/hud/number_texts.h"

#include "engine/device/format.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/ui/label.h"

void AlignToNumberCharacters::Describe(Description& d) { FIELDS(d, AlignToNumberCharacters, _aligned); }
REGISTER_TYPE(AlignToNumberCharacters)

void AlignToNumberCharacters::OnEnable() {
  if (!_aligned) GetApp().log.Warning("Aligned must be assigned", GetObject().Name());
}

void AlignToNumberCharacters::OnLateFrame() {
  const auto* label = GetObject().Find<Label>();
  if (!_aligned || !label) return;
  const auto middle = label->MiddleOf(FirstNumber(label->ShownText()));
  if (middle) _aligned->SetPosition(GetTransform().TransformPoint({middle->x, middle->y, 0}));
}

void SetNumericValue::Describe(Description& d) {
  FIELDS(d, SetNumericValue, _text);
  d.Operation("SetValue", &SetNumericValue::SetValue);
}
REGISTER_TYPE(SetNumericValue)

void SetNumericValue::SetValue(float value) {
  if (!_text) _text = GetObject().Find<Label>();
  _text->SetText(FormatArgument(value).Written(""));
}

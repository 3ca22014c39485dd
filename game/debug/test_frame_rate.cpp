#include "game/debug/test_frame_rate.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/screen.h"
#include "engine/ui/label.h"

REGISTER_TYPE(TestFrameRate)
REGISTER_TYPE(ObjectSwitch)

void TestFrameRate::Describe(Description& d) { FIELDS(d, TestFrameRate, _disableObjects, _buttonPrefab); }

void TestFrameRate::OnStart() {
  GetApp().Part<Screen>().SetFrameRate(60);
  for (const auto& object : _disableObjects) {
    if (!object || !_buttonPrefab) continue;
    SceneObject& button = Instantiate(*_buttonPrefab, &GetObject());
    if (auto* label = button.FindDown<Label>()) label->SetText(object->Name());
    button.Add<ObjectSwitch>().switched = object;
  }
}

void ObjectSwitch::OnClick(const Pointer&) {
  if (switched) switched->SetActive(!switched->IsActiveInScene());
}

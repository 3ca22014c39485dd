#include "engine/ui/toggle.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"

void Toggle::Describe(Description& d) {
  d.Field("isOn", &Toggle::_isOn).Field("group", &Toggle::_group);
  d.Field("whenOn", &Toggle::_whenOn).Field("whenOff", &Toggle::_whenOff);
}
REGISTER_TYPE(Toggle)
REGISTER_TYPE(ToggleGroup)

void Toggle::SetOn(bool on) {
  if (on == _isOn) return;
  _isOn = on;
  Show();
  if (on && _group) _group->NotifyToggleOn(*this);
  OnChanged(on);
}

void Toggle::OnClick(const Pointer&) {
  if (!_group || !_isOn) SetOn(!_isOn);  // one of a group stays on until another one is chosen
}

void Toggle::Show() const {
  if (_whenOn) _whenOn->SetActive(_isOn);
  if (_whenOff) _whenOff->SetActive(!_isOn);
}

void ToggleGroup::NotifyToggleOn(const Toggle& toggle) {
  for (Toggle* other : GetObject().Root().FindAllDown<Toggle>(SceneObject::Search::All)) {
    if (other != &toggle && other->_group == this) other->SetOn(false);
  }
}

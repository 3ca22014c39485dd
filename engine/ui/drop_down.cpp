#include "engine/ui/drop_down.h"

#include "engine/content/template.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/ui/label.h"

void DropDown::Describe(Description& d) {
  d.Field("options", &DropDown::_options).Field("chosen", &DropDown::_chosen).Field("label", &DropDown::_label);
  d.Field("list", &DropDown::_list).Field("row", &DropDown::_row);
}
REGISTER_TYPE(DropDown)
REGISTER_TYPE(DropDownRow)

void DropDown::Choose(int index) {
  if (index == _chosen || index < 0 || index >= static_cast<int>(_options.size())) return;
  _chosen = index;
  Show();
  OnChanged(index);
}

void DropDown::OnClick(const Pointer&) { Open(_list && !_list->IsActive()); }

void DropDown::Open(bool on) {
  if (!_list || !_row) return;
  for (SceneObject* row : _list->Children()) Destroy(row);
  for (size_t i = 0; on && i < _options.size(); ++i) {
    SceneObject& row = Instantiate(*_row, _list.Get());
    if (auto* label = row.FindDown<Label>(SceneObject::Search::All)) label->SetText(_options[i]);
    row.Add<DropDownRow>().Init(*this, static_cast<int>(i));
  }
  _list->SetActive(on);
}

void DropDown::Show() const {
  if (_label && _chosen < static_cast<int>(_options.size())) _label->SetText(_options[_chosen]);
}

void DropDownRow::OnClick(const Pointer&) {
  if (!_owner) return;
  _owner->Choose(_index);
  _owner->OnClick({});
}

#include "engine/ui/drop_down.h"

#include <algorithm>

#include "engine/content/template.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/label.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_element.h"
#include "engine/ui/scroll_area.h"

void DropDown::Describe(Description& d) {
  d.Field("options", &DropDown::_options).Field("chosen", &DropDown::_chosen).Field("label", &DropDown::_label);
  d.Field("list", &DropDown::_list).Field("row", &DropDown::_row);
}
REGISTER_TYPE(DropDown)
REGISTER_TYPE(DropDownRow)

void DropDown::SetOptions(std::vector<std::string> options, int chosen) {
  const bool wasOpen = IsOpen();
  Open(false);
  _options = std::move(options);
  _chosen = std::clamp(chosen, 0, std::max(0, static_cast<int>(_options.size()) - 1));
  Show();
  Open(wasOpen);
}

void DropDown::Choose(int index) {
  if (index == _chosen || index < 0 || index >= static_cast<int>(_options.size())) return;
  _chosen = index;
  Show();
  OnChanged(index);
}

void DropDown::Show() const {
  if (_label) _label->SetText(_options.empty() ? "" : _options[std::min<size_t>(_chosen, _options.size() - 1)]);
}

// ---- The open list

void DropDown::Open(bool on) {
  if (!_list || !_row || on == IsOpen()) return;
  _list->SetActive(on);
  if (!on) {
    if (_curtain) Destroy(*_curtain);
    return;
  }
  if (!_list->Find<OnTop>()) _list->Add<OnTop>();
  SceneObject& curtain = GetApp().Objects().Create("curtain", &GetObject());
  curtain.SetFirstSibling();
  curtain.Add<RectTransform>().SetSizeDelta({10000, 10000});
  curtain.Add<ClickArea>();
  curtain.Add<OnTop>();
  curtain.Add<DropDownRow>().Init(*this, -1);
  _curtain = curtain;
  AddRows();
  Fit();
  if (auto* area = _list->FindDown<ScrollArea>(); area && _options.size() > 1) {
    area->SetNormalisedPosition({0, 1 - static_cast<float>(_chosen) / static_cast<float>(_options.size() - 1)});
  }
}

void DropDown::AddRows() {
  const auto* area = _list->FindDown<ScrollArea>();
  SceneObject& rows = area && area->Content() ? area->Content()->GetObject() : *_list;
  for (SceneObject* row : rows.Children()) {
    row->SetActive(false);  // takes no room until it is destroyed
    Destroy(row);
  }
  for (size_t i = 0; i < _options.size(); ++i) {
    SceneObject& row = Instantiate(*_row, &rows);
    if (auto* label = row.FindDown<Label>(SceneObject::Search::All)) label->SetText(_options[i]);
    row.Add<DropDownRow>().Init(*this, static_cast<int>(i));
  }
}

// Places the list on the side with more room, and limits its height to that.
void DropDown::Fit() {
  constexpr float Overlap = 4, Margin = 10;
  const auto* canvas = IsOpen() ? GetObject().FindUp<Canvas>() : nullptr;
  const auto* own = GetObject().Find<RectTransform>();
  const auto* whole = canvas ? canvas->GetObject().Find<RectTransform>() : nullptr;
  auto* list = _list ? _list->Find<RectTransform>() : nullptr;
  if (!whole || !own || !list) return;
  auto heightOf = [&](float y) {
    return canvas->GetTransform().InverseTransformPoint(GetTransform().TransformPoint({0, y, 0})).y - whole->Min().y;
  };
  const float below = heightOf(own->Min().y), above = whole->Size().y - heightOf(own->Min().y + own->Size().y);
  if (_largestHeight == 0) _largestHeight = list->Size().y;
  const auto* area = _list->FindDown<ScrollArea>();
  const bool scrolls = area && area->Content();
  const float rim = scrolls ? list->Size().y - area->Viewport()->Size().y : 0;
  const float needed = scrolls ? std::min(area->Content()->Size().y + rim, _largestHeight) : list->Size().y;
  const bool isAbove = needed + Margin > below && above > below;
  const float side = isAbove ? 1 : 0, height = std::min(needed, (isAbove ? above : below) - Margin);
  list->SetAnchors({list->AnchorMin().x, side}, {list->AnchorMax().x, side});
  list->SetPivot({list->Pivot().x, 1 - side});
  if (scrolls) list->SetSizeDelta({list->SizeDelta().x, height});
  const Vector2 place{list->AnchoredPosition().x, isAbove ? -Overlap : Overlap};
  if (list->AnchoredPosition() != place) list->SetAnchoredPosition(place);
}

void DropDownRow::OnClick(const Pointer&) {
  if (!_owner) return;
  _owner->Choose(_index);
  if (_owner) _owner->Open(false);
}

#include "game/ui_framework/ui_demo.h"

#include "engine/device/format.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"

BINDABLE(UIDemoSubclassA, UIContext, VisibleBox)
BINDABLE(UIDemoSubclassB, UIContext, PositionBox, TextPositionBox)
BINDABLE(UIDemoListItem, UIContext, TextDescription)
BINDABLE(UIDemoSimple, UIBinding, TextDemo)
BINDABLE(UIDemoLists, UIBinding, ListItems, OnAddPressed, OnRemovePressed, OnClearPressed)
BINDABLE(UIDemo, UIDemoLists, TextDemo, SubClassA, SubClassB)
BINDABLE(UIDemoNamespaces, UIBinding, SubClassA, SubClassB, SubClassAOther)
REGISTER_TYPE(UIDemoSimple)
REGISTER_TYPE(UIDemoLists)
REGISTER_TYPE(UIDemo)
REGISTER_TYPE(UIDemoNamespaces)

namespace {

std::string Written(float number, const char* pattern = "") { return FormatArgument(number).Written(pattern); }

template <class T>
Routine TellTime(Ref<T> screen) {
  while (screen) {
    screen->TextDemo = "Current time is " + Written(static_cast<float>(App::Current().clock.Now()));
    co_await Seconds(1);
  }
}

}  // namespace

Routine UIDemoSubclassA::Run(Ref<UIDemoSubclassA> self) {
  while (self) {
    self->VisibleBox = !self->VisibleBox.Last();
    co_await Seconds(self->_blinkRate);
  }
}

Routine UIDemoSubclassB::Run(Ref<UIDemoSubclassB> self) {
  while (self) {
    const auto way = static_cast<float>(5 * std::sin(App::Current().clock.Now()));
    self->PositionBox = self->PositionBox.Get() + BindUtils::TweenBind(Vector3::Right * way, true).value;
    const Vector3 place = self->PositionBox.Get();
    self->TextPositionBox =
        "(" + Written(place.x, "0.0") + ", " + Written(place.y, "0.0") + ", " + Written(place.z, "0.0") + ")";
    co_await Seconds(0.01);
  }
}

void UIDemoSimple::OnStart() { Start(TellTime(Ref<UIDemoSimple>(this))); }

std::string UIDemoLists::NewText() const {
  return "New item " + Written(static_cast<float>(GetApp().clock.Now()), "0.0");
}

void UIDemoLists::OnAddPressed() {
  auto item = std::make_shared<UIDemoListItem>();
  item->TextDescription = NewText();
  ListItems.Add(item);
}

void UIDemoLists::OnRemovePressed() {
  if (ListItems.Count() > 0) ListItems.RemoveAt(0);
}

void UIDemo::OnAddPressed() { ListItems.Add(std::make_shared<UIDemoListItem>()).TextDescription = NewText(); }

void UIDemo::OnStart() {
  Start(UIDemoSubclassA::Run(&SubClassA));
  Start(UIDemoSubclassB::Run(&SubClassB));
  Start(TellTime(Ref<UIDemo>(this)));
}

void UIDemoNamespaces::OnStart() {
  Start(UIDemoSubclassA::Run(&SubClassA));
  Start(UIDemoSubclassB::Run(&SubClassB));
  Start(UIDemoSubclassA::Run(&SubClassAOther));
}

#include "game/ui_framework/ui_crate_icon.h"

#include "game/ui_framework/context_members.h"

BINDABLE(UICrateIcon, UIContext, Color, LocalPosition, _Enabled, OnClicked)

void UICrateIcon::SetEnabled(bool enabled) {
  _enabled = enabled;
  _Enabled = enabled;
}

void UICrateIcon::OnClicked() {
  if (_enabled) _onClicked(this);
}

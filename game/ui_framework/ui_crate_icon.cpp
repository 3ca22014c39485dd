#include "game/ui_framework/ui_crate_icon.h"

#include "game/ui_framework/context_members.h"

BINDABLE(UICrateIcon, UIContext, Color, LocalPosition, Enabled, OnClicked)

void UICrateIcon::OnClicked() {
  if (Enabled.Last()) _onClicked(this);
}

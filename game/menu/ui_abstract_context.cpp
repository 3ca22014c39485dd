#include "game/menu/ui_abstract_context.h"

#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIAbstractContext, UIContext, _Visible)

void UIAbstractContext::SetVisible(bool visible) {
  _Visible = visible;
  _isVisible = visible;
  OnVisibilityChanged(visible);
}

PlayerPersistentState& UIAbstractContext::PlayerState() const { return PlayerPersistentState::Load(); }

#include "game/menu/ui_abstract_context.h"

#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_popup.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIAbstractContext, UIContext, _Visible)

void UIAbstractContext::SetVisible(bool visible) {
  _Visible = visible;
  if (const Callback<> back = BackAction()) {
    visible ? _parentBinding.PushBackButtonAction(back) : _parentBinding.PopBackButtonAction(back);
  }
  OnVisibilityChanged(visible);
}

void UIAbstractContext::GoBack() {
  SetVisible(false);
  if (const Ref<UIAbstractContext> opener = std::exchange(lastContext, nullptr)) opener->SetVisible(true);
}

void UIAbstractContext::Say(const std::string& text) const {
  UIPopup& popup = *_parentBinding.Popup;
  popup.TextDescription = text;
  popup.Show();
}

void UIAbstractContext::Ask(const std::string& question, Callback<bool> onAnswered) const {
  UIPopup& popup = *_parentBinding.Popup;
  popup.TextDescription = question;
  popup.Confirm(std::move(onAnswered));
}

PlayerPersistentState& UIAbstractContext::PlayerState() const { return PlayerPersistentState::Load(); }
VehicleLibrary& UIAbstractContext::VehicleLibrary() const { return _parentBinding.VehicleLibrary(); }
void UIAbstractContext::Fire(MenuTrigger trigger) const { _parentBinding.StateMachine().Fire(trigger); }

#include "game/menu/ui_delayed_close_button.h"

#include "game/core/utils.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIDelayedCloseButton, UIContext, _VisibleCloseButton, Close)

void UIDelayedCloseButton::SetVisible(bool visible) {
  _showSequence.Kill();
  ShowButton(false);
  if (!visible) return PopBackButtonAction();
  if (DelayTime > 0) {
    _showSequence = Utils::RunDelayedAction(this, {this, [this] { ShowButton(true); }}, DelayTime);
  } else {
    ShowButton(true);
  }
  PushBackButtonAction();
}

void UIDelayedCloseButton::Close() {
  if (_closeButtonVisible) _controlledWindow.SetVisible(false);
}

void UIDelayedCloseButton::OnPhysicalBackButtonPressed() {
  if (_closeButtonVisible) return _controlledWindow.SetVisible(false);
  _mainMenuBinding.needClickSoundForBackButtonAction = false;
}

void UIDelayedCloseButton::PushBackButtonAction() {
  _mainMenuBinding.PushBackButtonAction({this, &UIDelayedCloseButton::OnPhysicalBackButtonPressed});
}

void UIDelayedCloseButton::PopBackButtonAction() {
  _mainMenuBinding.PopBackButtonAction({this, &UIDelayedCloseButton::OnPhysicalBackButtonPressed});
}

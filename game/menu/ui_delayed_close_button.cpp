#include "game/menu/ui_delayed_close_button.h"

#include "game/core/utils.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIDelayedCloseButton, UIContext, VisibleCloseButton, Close)

UIDelayedCloseButton::UIDelayedCloseButton(UIMainMenuBinding& mainMenuBinding, UIAbstractContext& controlledWindow,
                                           float delayTime)
    : UIDelayedCloseButton(mainMenuBinding,
                           {&controlledWindow, [&controlledWindow] { controlledWindow.SetVisible(false); }}) {
  DelayTime = delayTime;
}

void UIDelayedCloseButton::SetVisible(bool visible) {
  _showSequence.Kill();
  VisibleCloseButton = visible && DelayTime <= 0;
  if (!visible) return PopBackButtonAction();
  if (DelayTime > 0) {
    _showSequence = Utils::After(DelayTime, this, [this] { VisibleCloseButton = true; });
  }
  PushBackButtonAction();
}

void UIDelayedCloseButton::Close() {
  if (VisibleCloseButton.Last()) _close();
}

void UIDelayedCloseButton::OnPhysicalBackButtonPressed() {
  if (!VisibleCloseButton.Last()) _mainMenuBinding.needClickSoundForBackButtonAction = false;
  Close();
}

void UIDelayedCloseButton::PushBackButtonAction() {
  _mainMenuBinding.PushBackButtonAction({this, &UIDelayedCloseButton::OnPhysicalBackButtonPressed});
}

void UIDelayedCloseButton::PopBackButtonAction() {
  _mainMenuBinding.PopBackButtonAction({this, &UIDelayedCloseButton::OnPhysicalBackButtonPressed});
}

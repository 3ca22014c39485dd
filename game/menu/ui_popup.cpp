#include "game/menu/ui_popup.h"

#include "engine/device/device.h"
#include "game/core/game_settings.h"
#include "game/core/string_library.h"
#include "game/effects/audio_manager.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIPopup, UIAbstractContext, TextDescription, _VisibleYes, _VisibleConfirm, VisibleGems, _VisibleClose,
         _VisibleRateMyApp, VisibleLoader, VisibleFacebook, TextYes, TextNo, OnYesPressed, OnNoPressed,
         OnFacebookPressed)

void UIPopup::Ask(Callback<bool> onComplete) {
  _onComplete = std::move(onComplete);
  HideAll();
}

void UIPopup::Show(Callback<bool> onComplete) {
  Ask(std::move(onComplete));
  SetVisibleYes(true);
  SetVisible(true);
}

void UIPopup::Confirm(Callback<bool> onComplete) {
  Ask(std::move(onComplete));
  SetVisibleConfirm(true);
  SetVisible(true);
}

void UIPopup::Confirm(const std::string& yesText, const std::string& noText, Callback<bool> onComplete) {
  Confirm(std::move(onComplete));
  TextYes = yesText;
  TextNo = noText;
}

void UIPopup::ShowGems(Callback<bool> onComplete) {
  Ask(std::move(onComplete));
  VisibleGems = true;
  SetVisibleClose(true);
  SetVisible(true);
}

void UIPopup::ShowClose(Callback<bool> onComplete) {
  Ask(std::move(onComplete));
  SetVisibleClose(true);
  SetVisible(true);
}

void UIPopup::RateMyApp(Callback<bool> onComplete) {
  Ask(std::move(onComplete));
  SetVisibleRateMyApp(true);
  SetVisible(true);
}

void UIPopup::Display() {
  HideAll();
  SetVisible(true);
}

void UIPopup::HideAll() {
  VisibleLoader = false;
  SetVisibleYes(false);
  SetVisibleConfirm(false);
  SetVisible(false);
  VisibleGems = false;
  VisibleFacebook = false;
  SetVisibleRateMyApp(false);
  SetVisibleClose(false);
  TextYes = StringLibrary::GetString("yes");
  TextNo = StringLibrary::GetString("no");
  AudioManager::Instance()->UISpark();
}

// An answer is given once: what is shown next without a question of its own must not run it again.
void UIPopup::Answer(bool yes) {
  SetVisible(false);
  std::exchange(_onComplete, nullptr)(yes);
}

void UIPopup::OnFacebookPressed() {
  App::Current().Part<Device>().OpenAddress(GameSettings::Instance()->facebookURL());
}

void UIPopup::BackButtonAction() {
  if (_closeButtonVisible) return OnNoPressed();
  if (_yesButtonVisible) return OnYesPressed();
  if (_confirmButtonVisible) return OnNoPressed();
}

#include "game/menu/ui_popup.h"

#include "engine/device/device.h"
#include "game/core/game_settings.h"
#include "game/core/string_library.h"
#include "game/effects/audio_manager.h"
#include "game/garage/store/ui_gems.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIPopup, UIAbstractContext, TextDescription, VisibleYes, VisibleConfirm, VisibleGems, VisibleClose,
         VisibleRateMyApp, VisibleLoader, VisibleFacebook, TextYes, TextNo, OnYesPressed, OnNoPressed,
         OnFacebookPressed)

void UIPopup::ExpectAnswer(Callback<bool> onComplete) {
  _onComplete = std::move(onComplete);
  HideAll();
}

void UIPopup::Show(Callback<bool> onComplete) {
  ExpectAnswer(std::move(onComplete));
  VisibleYes = true;
  SetVisible(true);
}

void UIPopup::Confirm(Callback<bool> onComplete) {
  ExpectAnswer(std::move(onComplete));
  VisibleConfirm = true;
  SetVisible(true);
}

void UIPopup::Confirm(const std::string& yesText, const std::string& noText, Callback<bool> onComplete) {
  Confirm(std::move(onComplete));
  TextYes = yesText;
  TextNo = noText;
}

void UIPopup::ShowGems(Callback<bool> onComplete) {
  ExpectAnswer(std::move(onComplete));
  VisibleGems = true;
  VisibleClose = true;
  SetVisible(true);
}

void UIPopup::TellTooFewGems(Callback<bool> onAnswered) {
  TextDescription = StringLibrary::GetString("error_skin_gems");
  ShowGems({this, [this, onAnswered](bool wantsGems) {
              if (wantsGems) ParentBinding().GemShop->SetVisible(true);
              onAnswered(wantsGems);
            }});
}

void UIPopup::ShowClose(Callback<bool> onComplete) {
  ExpectAnswer(std::move(onComplete));
  VisibleClose = true;
  SetVisible(true);
}

void UIPopup::RateMyApp(Callback<bool> onComplete) {
  ExpectAnswer(std::move(onComplete));
  VisibleRateMyApp = true;
  SetVisible(true);
}

void UIPopup::Display() {
  HideAll();
  SetVisible(true);
}

void UIPopup::HideAll() {
  VisibleLoader = false;
  VisibleYes = false;
  VisibleConfirm = false;
  SetVisible(false);
  VisibleGems = false;
  VisibleFacebook = false;
  VisibleRateMyApp = false;
  VisibleClose = false;
  TextYes = StringLibrary::GetString("yes");
  TextNo = StringLibrary::GetString("no");
  AudioManager::Instance()->UISpark();
}

// The callback runs only once: a later popup without a callback must not run it again.
void UIPopup::Answer(bool yes) {
  SetVisible(false);
  std::exchange(_onComplete, nullptr)(yes);
}

void UIPopup::OnFacebookPressed() {
  App::Current().Part<Device>().OpenAddress(GameSettings::Instance()->facebookURL());
}

void UIPopup::BackButtonAction() {
  if (VisibleClose.Last() || VisibleRateMyApp.Last()) return OnNoPressed();
  if (VisibleYes.Last()) return OnYesPressed();
  if (VisibleConfirm.Last()) return OnNoPressed();
}

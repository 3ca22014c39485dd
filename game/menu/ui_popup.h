// The message box that all screens share: a text, and one of a few sets of buttons. A new question replaces the present
// one, whose callback is then never called.
//
//   UIPopup& popup = *ParentBinding().Popup;
//   popup.TextDescription = StringLibrary::GetString("loading_video");
//   popup.ShowClose({this, &UIEndScreen::OnCancelled});
//
// Screens have short forms for the usual cases: Say and Ask (ui_abstract_context.h).
#pragma once

#include <string>

#include "game/menu/ui_abstract_context.h"

class UIPopup : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;

  // onComplete: true for the confirming button, false for the other one. The back key presses the other one, or the
  // only one.
  void Show(Callback<bool> onComplete = {});
  void Confirm(Callback<bool> onComplete);
  void Confirm(const std::string& yesText, const std::string& noText, Callback<bool> onComplete);
  void ShowGems(Callback<bool> onComplete);             // offers the gem shop
  void TellTooFewGems(Callback<bool> onAnswered = {});  // and opens it if the player agrees
  void ShowClose(Callback<bool> onComplete = {});
  void RateMyApp(Callback<bool> onComplete);
  void Display();  // without a button
  void HideAll();
  void OnYesPressed() { Answer(true); }
  void OnNoPressed() { Answer(false); }
  void OnFacebookPressed();

  Pushed<std::string> TextDescription;
  Pushed<bool> VisibleYes, VisibleConfirm, VisibleClose, VisibleRateMyApp;
  Pushed<bool> VisibleGems, VisibleLoader, VisibleFacebook;
  Pushed<std::string> TextYes, TextNo;

 protected:
  Callback<> BackAction() override { return {this, &UIPopup::BackButtonAction}; }

 private:
  void ExpectAnswer(Callback<bool> onComplete);
  void Answer(bool yes);
  void BackButtonAction();

  Callback<bool> _onComplete;
};

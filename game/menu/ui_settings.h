// The settings: sound, steering, notifications, and the buttons for language, connection and credits.
#pragma once

#include <string>

#include "game/menu/ui_abstract_context.h"

class UISettings : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;

  void OnControlsPressed();
  void OnMusicPressed();
  void OnSoundsPressed();
  void OnSaveBatteryPressed();
  void OnNotificationsPressed();
  void OnFacebookSigninPressed();
  void OnConnectionPressed();
  void OnLanguagesPressed();
  void OnCreditsPressed();
  void OnCloseCreditsPressed();
  void OnBackPressed() { SetVisible(false); }
  void OnTwitterPressed();
  void OnYouTubePressed();
  void OnFacebookPressed();
  void OnPrivacyPolicyPressed();
  void OnMoreGamesPressed();
  void OnContactPressed();  // opens a feedback mail with technical details

  void SetFacebookOn(bool isOn);
  ContextSetter<bool> VisibleSwipeSettings;

 protected:
  void OnVisibilityChanged(bool visible) override;
  Callback<> BackAction() override { return {this, &UISettings::OnBackPressed}; }

 private:
  void Leave(UIAbstractContext& next);  // opens a screen that returns to this one
  static bool Flip(bool& choice);       // toggles a saved choice and returns the new value
  void ShowLinks();

  Pushed<bool> ButtonControlsOn, MusicOn, SoundsOn, NotificationsOn, SaveBatteryOn;
  Pushed<std::string> FacebookSignedIn, TextVersion, TextLanguage, TextBackendPlayerID;
  Pushed<bool> VisibleCredits, VisibleBackendPlayerID;
  // Links without an address are hidden.
  Pushed<bool> VisibleTwitter, VisibleYouTube, VisibleFacebook, VisiblePrivacyPolicy, VisibleMoreGames, VisibleContact;
};

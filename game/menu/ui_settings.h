// The player's choices: sound, steering, reminders, and the ways to language, connection and credits.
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
  void OnContactPressed();  // a letter to the makers, with what they need to know

  void SetFacebookOn(bool isOn);
  ContextSetter<bool> VisibleSwipeSettings;

 protected:
  void OnVisibilityChanged(bool visible) override;
  Callback<> BackAction() override { return {this, &UISettings::OnBackPressed}; }

 private:
  void Leave(UIAbstractContext& next);  // which leads back here
  static bool Flip(bool& choice);       // a saved one: how it is now
  void ShowLinks();

  Pushed<bool> ButtonControlsOn, MusicOn, SoundsOn, NotificationsOn, SaveBatteryOn;
  Pushed<std::string> FacebookSignedIn, TextVersion, TextLanguage, TextBackendPlayerID;
  Pushed<bool> VisibleCredits, VisibleBackendPlayerID;
  // Only what leads somewhere can be pressed.
  Pushed<bool> VisibleTwitter, VisibleYouTube, VisibleFacebook, VisiblePrivacyPolicy, VisibleMoreGames, VisibleContact;
};

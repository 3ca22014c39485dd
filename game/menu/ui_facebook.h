// Friends on the home page: log in, see who plays, follow them.
#pragma once

#include <memory>
#include <string>

#include "game/menu/ui_abstract_context.h"
#include "game/menu/ui_facebook_follow_list.h"

class UIFacebook : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  void UpdateFriendStatus(bool /*online*/) {}
  void OnLocalise() {}
  void GetFriendsList(bool /*force*/) {}
  void OnFacebookConnectPressed() {}
  void OnFacebookLogoutPressed() {}
  void ShowFacebookCloudSaveNotification() {}
  void ShowFacebookHardNotification() {}
  void ShowFacebookInviteNotification() {}
  Pushed<bool> VisibleFacebookSoftNotification, VisibleFacebookCheckingCloudSave, VisibleFacebookCloudSaveConflict;
  Pushed<bool> VisibleLoader, VisibleFacebookGroup, VisibleFacebookLogin, VisibleFacebookConnectPrize;
  Pushed<std::string> TextFacebookConnectPrize;
  const std::unique_ptr<UIFacebookFollowList> FBFollowList = std::make_unique<UIFacebookFollowList>(ParentBinding());
};

#include "game/menu/ui_friend_status.h"

#include "game/ui_framework/context_members.h"

BINDABLE(UIFriendStatus, UIContext, ProfileImage, TextName, StatusColor, Tint, OnPressed)

UIFriendStatus::UIFriendStatus(std::shared_ptr<FriendInfo> friendInfo, Callback<UIFriendStatus&> onPressed)
    : info(std::move(friendInfo)), _onPressed(std::move(onPressed)) {
  TextName = info->Name();
  ShowPictureOf(*info);
}

void UIFriendStatus::ShowPictureOf(FriendInfo& friendInfo) {
  if (friendInfo.ProfilePic()) {
    ProfileImage = friendInfo.ProfilePic();
    return;
  }
  const auto show = [this](bool success, Ref<Texture> picture) {
    if (success) ProfileImage = picture;
  };
  friendInfo.pictureLoaded = {this, show};
}

void UIFriendStatus::SetConnectionState(State state) {
  _connectionState = state;
  Tint = state == State::Offline ? Colour{0.5f, 0.5f, 0.5f, 1} : Colour{1, 1, 1, 1};
  StatusColor = 2 - static_cast<int>(state);
}

void UIFriendStatus::RefreshState(const RelayClient::Friend& status) {
  SetConnectionState(status.isInRoom ? State::InRoom : status.isOnline ? State::Online : State::Offline);
}

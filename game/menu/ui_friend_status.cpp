#include "game/menu/ui_friend_status.h"

#include "game/core/string_extensions.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIFriendStatus, UIContext, ProfileImage, TextName, StatusColor, Tint, OnPressed)

UIFriendStatus::UIFriendStatus(std::shared_ptr<FriendInfo> friendInfo, Callback<UIFriendStatus&> onPressed)
    : info(std::move(friendInfo)), _onPressed(std::move(onPressed)) {
  TextName = info->Name();
  ShowPictureOf(*info);
}

UIFriendStatus& UIFriendStatus::RowFor(const std::shared_ptr<FriendInfo>& friendInfo, ContextList<UIFriendStatus>& rows,
                                       int place, const Callback<UIFriendStatus&>& onPressed) {
  const bool isThere = place < rows.Count() && FastCompare(rows[place].info->ID(), friendInfo->ID());
  if (!isThere) {
    Shorten(rows, place);
    return rows.Add(std::make_shared<UIFriendStatus>(friendInfo, onPressed));
  }
  UIFriendStatus& row = rows[place];
  if (std::exchange(row.info, friendInfo) != friendInfo) {  // the list was read again
    row.TextName = friendInfo->Name();
    row.ShowPictureOf(*friendInfo);
  }
  return row;
}

void UIFriendStatus::Shorten(ContextList<UIFriendStatus>& rows, int count) {
  while (rows.Count() > count) rows.RemoveAt(rows.Count() - 1);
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

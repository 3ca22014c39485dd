// A friend in a list: picture, name and connection state.
#pragma once

#include <memory>
#include <string>

#include "engine/math/colour.h"
#include "engine/network/relay_client.h"
#include "engine/render/texture.h"
#include "game/profile/social_network.h"
#include "game/ui_framework/context.h"
#include "game/ui_framework/context_list.h"
#include "game/ui_framework/context_values.h"

class UIFriendStatus : public UIContext {
 public:
  enum class State { Offline, Online, InRoom };

  UIFriendStatus() = default;  // shows nobody yet
  explicit UIFriendStatus(std::shared_ptr<FriendInfo> friendInfo, Callback<UIFriendStatus&> onPressed = {});
  const ContextMembers& Members() const override;

  // Returns the friend's row at this place of a list. A row that is the friend's already stays, or a press on it and
  // its choice by the tab key would be lost with each answer of the server. Otherwise replaces all rows from there on.
  static UIFriendStatus& RowFor(const std::shared_ptr<FriendInfo>& friendInfo, ContextList<UIFriendStatus>& rows,
                                int place, const Callback<UIFriendStatus&>& onPressed = {});
  static void Shorten(ContextList<UIFriendStatus>& rows, int count);

  void ShowPictureOf(FriendInfo& friendInfo);  // once it is loaded
  void SetConnectionState(State state);
  void RefreshState(const RelayClient::Friend& status);
  State ConnectionState() const { return _connectionState; }
  void OnPressed() { _onPressed(*this); }

  ContextSetter<Ref<Texture>> ProfileImage;
  ContextSetter<std::string> TextName;
  ContextSetter<int> StatusColor{2};  // 0: in a match, 1: online, 2: offline
  ContextSetter<Colour> Tint;
  std::shared_ptr<FriendInfo> info;
  std::string currentRoom;

 private:
  State _connectionState = State::Offline;
  Callback<UIFriendStatus&> _onPressed;
};

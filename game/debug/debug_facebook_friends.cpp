#include "game/debug/debug_facebook_friends.h"

#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/ui/label.h"
#include "game/profile/social_network.h"

REGISTER_TYPE(DebugFacebookFriends)

void DebugFacebookFriends::Describe(Description& d) {
  FIELDS(d, DebugFacebookFriends, _box, _friends, _relayFriends, _identities);
}

void DebugFacebookFriends::OnFrame() {
  const bool isLoggedIn = SocialNetworkFacade::LoggedIn();
  _box->SetActive(isLoggedIn);
  if (!isLoggedIn) return;

  std::string friends = "=FB friends=";
  for (auto& one : SocialNetworkFacade::FriendList()) friends += "\n" + one->Name() + " " + one->ID();
  _friends->SetText(friends);

  RelayClient& relay = GetApp().Part<RelayClient>();
  const auto textOf = [](bool flag) { return flag ? " True" : " False"; };
  std::string known = "=Relay friends=";
  if (relay.Friends()) {
    for (auto& one : *relay.Friends()) known += "\n" + one.userId + textOf(one.isInRoom) + textOf(one.isOnline);
  }
  _relayFriends->SetText(known);

  std::string identities = "FB userID: " + SocialNetworkFacade::UserID();
  const std::string& id = relay.UserId();
  if (id.empty()) {
    identities += "\nPlayer null\nAuth values null";
  } else {
    identities += "\nRelay nick name: " + relay.NickName() + "\nRelay user id: " + id;
    // Never the token itself.
    if (relay.IsConnected() && !relay.Offline()) identities += "\nToken present";
  }
  _identities->SetText(identities);
}

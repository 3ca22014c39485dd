// Two players of one server: one logs in, sees the other and follows him into his match.
#include "engine/network/relay_client.h"
#include "game/match/game_manager.h"
#include "game/menu/ui_facebook.h"
#include "game/menu/ui_facebook_follow_list.h"
#include "game/menu/ui_main_menu.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_main_scroll_view.h"
#include "game/profile/player_persistent_state.h"
#include "server/accounts.h"
#include "tests/support/peers.h"

class FriendsInTheMenu : public testing::Test {
 protected:
  App& Begin(const char* name) {
    App& app = peers.Add({.scene = "level loader"});
    App::Scope scope(app);
    PlayerPersistentState& state = PlayerPersistentState::Load();
    state.completeTutorial = true;
    state.adaptableSectionTutorialProgress = AdaptableSectionTutorialProgress::Finished;
    state.nickName = name;
    EXPECT_TRUE(peers.Until([&] { return GameManager::Instance() && app.Part<RelayClient>().IsReady(); }, 15));
    return app;
  }
  static UIMainMenu& Home() { return *GameManager::Instance()->UI()->MainScrollView->MainMenu; }
  static std::string RoomOf(App& app) {
    const NetworkRoom* room = app.Part<RelayClient>().Room();
    return room ? room->name : "";
  }

  Accounts accounts{":memory:", [] { return 18000.0 * 86400; }};
  Peers peers{{.desk = std::bind_front(&Accounts::Answer, &accounts)}};
};

TEST_F(FriendsInTheMenu, AreFollowedOnceTheyPlayAndPaidForOnce) {
  App& anna = Begin("Anna");
  App& ben = Begin("Ben");
  App::Scope scope(ben);
  UIFacebook& panel = *Home().Facebook;
  PlayerPersistentState& state = PlayerPersistentState::Load();
  panel.OnFacebookPressed();
  ASSERT_TRUE(peers.Until([&] { return panel.IsKnown(); }, 5));
  EXPECT_EQ(state.Coins(), 80);
  Peers::In(anna, [] { Home().Facebook->OnFacebookPressed(); });
  peers.Pass(2);
  panel.GetFriendsList(true);
  ASSERT_TRUE(peers.Until([&] { return !state.facebookFriends.empty(); }, 5));

  UIFacebookFollowList& list = *panel.FBFollowList;
  list.SetVisible(true);
  ASSERT_TRUE(peers.Until([&] { return list.ListFriendsOnline.Count() == 1; }, 15));
  EXPECT_EQ(list.ListFriendsOnline[0].info->Name(), "Anna");
  list.ListFriendsOnline[0].OnPressed();
  peers.Pass(2);
  EXPECT_EQ(RoomOf(ben), "");  // she is in her menu: he waits
  Peers::In(anna, [] { Home().OnPlayPressed(); });
  ASSERT_TRUE(peers.Until([&] { return !RoomOf(ben).empty(); }, 30));
  EXPECT_EQ(RoomOf(ben), RoomOf(anna));
  EXPECT_TRUE(peers.Until([&] { return !list.Visible(); }, 10));

  panel.OnFacebookLogoutPressed();
  EXPECT_FALSE(panel.IsKnown());
  EXPECT_TRUE(state.claimedFacebookConnectPrize);
}

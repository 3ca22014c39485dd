// After a life: what the player sees of his crowns, coins and missions, and how he goes on.
#include "game/hud/ui_end_screen.h"

#include "game/hud/ui_game.h"
#include "game/match/game_manager.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/mission_runner.h"
#include "game/profile/player_persistent_state.h"
#include "tests/support/app_test.h"
#include "tests/support/seen_value.h"

namespace {

class EndScreen : public AppTest {
 protected:
  EndScreen() : AppTest({}, {.scene = "level loader"}) {
    State().completeTutorial = true;
    State().adaptableSectionTutorialProgress = AdaptableSectionTutorialProgress::Finished;
    while (!GameManager::Instance() || !GameManager::Instance()->UI()) Step();
  }
  static PlayerPersistentState& State() { return PlayerPersistentState::Load(); }

  // As the match does: what the life has brought is the player's before.
  void Show(int score) {
    const int before = State().Coins(), coins = GameManager::Instance()->ScoreToCoin(score);
    State().SetCoins(before + coins);
    Screen().Show(
        coins > 0 && State().CoinDoublerBought(), before, score, [this] { ++played; }, [] {});
  }
  static UIEndScreen& Screen() { return *GameManager::Instance()->UI()->Game->EndScreen; }

  // A mission that this life has fulfilled, and that was paid then.
  void FulfilMission() {
    const Missions::Mission& mission = Missions::Instance()->RandomMissions().front();
    int rewards = 0;
    auto queued = std::make_shared<QueuedMission>(mission, rewards, 1000);
    queued->done = true;
    State().SetCoins(State().Coins() + queued->Reward());
    GameManager::Instance()->MissionRunner().MissionList().push_back({queued, &mission});
  }

  App::Scope scope{app};
  int played = 0;
};

}  // namespace

TEST_F(EndScreen, CountsToWhatThePlayerHas) {
  SeenValue<int> counter(Screen().TextHUDCoins), total(Screen().TextTotalCoinsCollected);
  SeenValue<bool> play(Screen().VisibleNavigation);
  State().SetCoins(7);
  for (const auto& [score, coins] : std::vector<std::pair<int, int>>{{0, 0}, {10, 5}, {17, 10}}) {
    const int before = State().Coins();
    Show(score);
    EXPECT_EQ(counter.value, before);
    EXPECT_FALSE(play.value);
    Pass(score == 0 ? 2 : score == 10 ? 9 : 13);
    EXPECT_EQ(counter.value, before + coins) << score << " crowns";
    EXPECT_EQ(total.value, coins);
    EXPECT_TRUE(play.value) << score << " crowns";
  }
}

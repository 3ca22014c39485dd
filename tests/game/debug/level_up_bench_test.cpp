#include "engine/content/scenes.h"
#include "engine/object/world.h"
#include "game/debug/prestige_scene_binding_test.h"
#include "game/garage/prestige/prestige_level_up_ui.h"
#include "game/library/prestige_map.h"
#include "tests/support/app_test.h"
#include "tests/support/seen_value.h"

class LevelUpBench : public AppTest {
 protected:
  LevelUpBench() {
    app.Part<Scenes>().Load("level-up-bench");
    Pass(0.2);
  }
  PrestigeSceneBindingTest& Bench() { return *app.Objects().FindFirst<PrestigeSceneBindingTest>(); }
  App::Scope scope{app};
};

TEST_F(LevelUpBench, ShowsEveryLevelAndStaysUsable) {
  PrestigeSceneBindingTest& bench = Bench();
  SeenValue<std::string> level(bench.Level);
  SeenValue<float> opacity(bench.DeployOpacity);
  SeenValue<bool> taps(bench.PrestigeLevelUpUI().ClickZoneVisible);
  const int count = static_cast<int>(PrestigeMap::PrestigeLevels().size());
  bench.OnPreviousPressed();  // level 0 cannot be reached: nothing opens
  EXPECT_EQ(level.value, "0");
  EXPECT_FALSE(taps.value);
  bench.OnPreviousPressed();
  EXPECT_EQ(level.value, std::to_string(count - 1));
  EXPECT_TRUE(taps.value);
  SeenValue<int> number(bench.PrestigeLevelUpUI().LevelNumber);
  for (int i = 0; i < count; ++i) bench.OnNextPressed();  // they are queued
  for (int i = 0; i < 8 * count; ++i) {
    taps.value ? bench.PrestigeLevelUpUI().OnClickScreen() : bench.PrestigeLevelUpUI().OnPlayPressed();
    Pass(0.5);
  }
  EXPECT_EQ(static_cast<int>(number.all.size()), count - 1);
  EXPECT_FALSE(taps.value);
  for (const char* wrong : {"", "x", "3x", "-1", "99"}) {
    bench.OnLevelEdited(wrong);
    EXPECT_LT(opacity.value, 1) << wrong;
    bench.OnDeployPressed();
    EXPECT_FALSE(taps.value) << wrong;
  }
  bench.OnLevelEdited("3");
  EXPECT_EQ(opacity.value, 1);
  bench.OnDeployPressed();
  bench.OnDeployPressed();
  EXPECT_TRUE(taps.value);
}

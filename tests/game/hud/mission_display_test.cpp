// Mission texts in the arena.
#include "game/hud/mission_display.h"

#include "engine/content/assets.h"
#include "engine/content/template.h"
#include "engine/object/transform.h"
#include "engine/render/world_text.h"
#include "tests/support/app_test.h"

namespace {

class MissionSigns : public AppTest {
 protected:
  MissionSigns() {
    App::Scope scope(app);
    display = Instantiate(*app.Part<Assets>().Load<Template>("templates/mission-display")).Find<MissionDisplay>();
  }
  void Say(int id, const char* text, float lockTime = 0) {
    App::Scope scope(app);
    display->AddDisplay(Missions::GetIcon(MissionStats::Metric::TimeAlive), text, id, lockTime, 0, 1);
  }
  SceneObject& Sign(int slot) { return *display->GetObject().At("view/slot " + std::to_string(slot) + "/sign"); }
  std::string Text(int slot) { return Sign(slot).At("text")->Find<WorldText>()->Text(); }
  float Size(int slot) { return Sign(slot).GetTransform().LocalScale().x; }
  bool ShowsBadge() { return display->GetObject().At("view/done/badge")->IsActive(); }

  MissionDisplay* display = nullptr;
};

}  // namespace

TEST_F(MissionSigns, KeepTheirSlotsAndFade) {
  Say(10, "1");
  Say(20, "2");
  Say(10, "3");
  EXPECT_EQ(Text(0) + Text(1) + Text(2), "32");
  Say(20, "locked", 2);
  Say(20, "late");
  EXPECT_EQ(Text(1), "locked");
  Pass(1.5);
  EXPECT_NEAR(Size(0), 0, 0.01f);
  Say(10, "4");
  Step(2);
  EXPECT_EQ(Size(0), 1);
  for (int id = 30; id < 60; id += 10) Say(id, "more than there are slots");
}

TEST_F(MissionSigns, CelebrateEachCompletedMission) {
  App::Scope scope(app);
  const Missions::Mission& definition = Missions::Instance()->StarterMissions().front();
  for (int i = 0; i < 2; ++i) {
    auto queued = std::make_shared<QueuedMission>();
    queued->id = definition.uid;
    display->QueueMissionComplete({queued, &definition});
  }
  display->ProcessMissionComplete();
  const double times[] = {0.5, 1, 1.1, 1};  // alternately without and with a badge
  bool isShown = false;
  for (double seconds : times) {
    Pass(seconds);
    EXPECT_EQ(ShowsBadge(), isShown);
    isShown = !isShown;
  }
  Pass(2);
  EXPECT_FALSE(ShowsBadge());
}

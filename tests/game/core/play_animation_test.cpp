/*
 * Drives a door through a scene that exists only as JSON and checks when its clip moves it and
 * when its event is heard. The fixture writes the scene, starts an App on it and steps that App at
 * 60 frames a second; the tests read the door's local x. Events travel from the clip through the
 * scene's "Hear" entry into a file-wide list, which the fixture empties before each test.
 */
#include "game/core/play_animation.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/record_text.h"
#include "engine/object/world.h"
#include "game/core/event_components.h"
#include "tests/support/content_folder.h"

static std::vector<std::string> heard;

class ClipListener : public Component {
 public:
  // Content names this operation as text, so renaming it here breaks the "evt" entry in the stage.
  static void Describe(Description& d) { d.Operation("Hear", &ClipListener::Hear); }
  void Hear(std::string text) { heard.push_back(text); }
};
REGISTER_TYPE(ClipListener)

namespace {

class Animations : public testing::Test {
 protected:
  Animations() { heard.clear(); }
  static App::Options Options(const ContentFolder& folder) {
    App::Options options = folder.Options();
    options.scene = "stage";
    return options;
  }
  void Step(int frames) {
    while (frames-- > 0) app.Step(1.0 / 60);
  }
  float Place() { return app.Objects().FindNamed("door")->GetTransform().LocalPosition().x; }
  PlayAnimation& Door() { return *app.Objects().FindFirst<PlayAnimation>(); }

  // Declared before the app, which reads the folder while it is being constructed. The curve
  // climbs evenly from 0 to 8 in one second, so x is 8 times the seconds played.
  ContentFolder folder{{{"scenes.json", R"({ "type": "SceneList", "scenes": ["stage"] })"},
                        {"open.json", R"({ "type": "AnimationClip", "length": 1, "frameRate": 30,
                            "tracks": [{ "position": { "x": [[0, 0, 8, 8], [1, 8, 8, 8]] } }] })"},
                        {"stage.json", R"([{ "name": "door", "components": [
                            { "type": "ClipPlayer", "clips": ["open"] },
                            { "type": "PlayAnimation", "_playTimeScaleIndependent": true },
                            { "type": "ExternalAnimationEvent",
                              "_animationEvents": [{ "targetClip": "open", "frame": 15, "stringParam": "half" }],
                              "evt": [{ "target": "door", "operation": "Hear" }] },
                            { "type": "ClipListener" } ] }])"}}};
  App app{Options(folder)};
};

}  // namespace

TEST_F(Animations, RunWhileTheGameIsPaused) {
  Step(1);
  app.clock.SetTimeScale(0);
  Step(1);
  Door().SetAnimationState(true);
  Step(30);
  // Thirty frames are half a second, so x is 8 * 0.5 = 4. One frame moves it by 0.13, which leaves
  // room for about two frames of delay.
  EXPECT_NEAR(Place(), 4, 0.3);
  Step(40);
  EXPECT_FLOAT_EQ(Place(), 8);
  Door().SetAnimationState(false);
  Step(5);
  EXPECT_EQ(Place(), 0);
}

TEST_F(Animations, CanRestartInTheMiddle) {
  Step(1);
  Door().SetAnimationState(true);
  Step(30);
  Door().SetAnimationState(false);
  Step(5);
  EXPECT_EQ(Place(), 0);
  Door().SetAnimationState(true);
  Step(40);
  // Forty frames give 8 * 40 / 60 = 5.3; counting on from the first thirty would already have
  // reached 8.
  EXPECT_NEAR(Place(), 5.3, 0.3);  // the first run has no effect
}

TEST_F(Animations, PlayPeriodically) {
  Step(1);
  auto& periodical = Door().GetObject().Add<PlayAnimationPeriodically>();
  // Equal limits take the chance out of the period. Three events in five seconds fit starts near
  // 0, 2 and 4 s, each heard half a second later.
  const char* fields = R"({"_periodMinTime": 2, "_periodMaxTime": 2})";
  EXPECT_TRUE(RecordFromText(periodical.Type().description, static_cast<Component*>(&periodical), fields));
  Step(60 * 5);
  EXPECT_EQ(heard.size(), 3u);
}

TEST_F(Animations, GetEventsFromOutside) {
  Step(1);
  Door().Play();
  // Frame 15 at 30 frames a second is 0.5 s, or 30 steps of the app: 28 stop just short of it and
  // 33 are past it.
  Step(28);
  EXPECT_TRUE(heard.empty());
  Step(5);
  EXPECT_EQ(heard, (std::vector<std::string>{"half"}));
}

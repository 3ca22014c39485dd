#include "engine/animation/clip_player.h"

#include "engine/content/assets.h"
#include "engine/content/template.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "tests/support/content_folder.h"

namespace {

using Notes = std::vector<std::string>;

// Records the events of the clips.
class Bridge : public Component {
 public:
  static void Describe(Description& d) {
    FIELDS(d, Bridge, player);
    d.Operation("Hear", &Bridge::Hear);
  }
  void Hear(std::string text) {
    notes.push_back(text);
    if (text == "hold") player->State("open")->SetNormalisedSpeed(0);
    if (text == "close") player->Play("close");
  }
  Ref<ClipPlayer> player;
  Notes notes;
};

const Files files = {{"clips/open.json", R"({"type": "AnimationClip", "frameRate": 10,
        "tracks": [{"path": "", "position": {"y": [[0, 0], [1, 2]]}},
                   {"path": "deck/left", "rotation": {"z": [[0, 0], [1, 80]]}, "active": [[0, 1], [0.5, 0], [1, 1]]}],
        "events": [{"time": 1, "operation": "Hear", "argument": "end"},
                   {"time": 0.55, "operation": "Hear", "argument": "middle"},
                   {"time": 0, "operation": "Hear", "argument": "start"},
                   {"time": 0, "operation": "NobodyHas", "argument": ""}]})"},
                     {"clips/close.json", R"({"type": "AnimationClip", "length": 2,
        "tracks": [{"path": "", "position": {"y": [[0, 5], [2, 0]]}}],
        "events": [{"time": 0, "operation": "Hear", "argument": "closing"}]})"},
                     {"bridge.json", R"({"name": "bridge", "position": [3, 1, 0], "components": [
        {"type": "ClipPlayer", "clips": ["clips/close", "clips/open"], "defaultClip": "clips/open"},
        {"type": "Bridge", "player": ""}],
        "children": [{"name": "deck", "children": [{"name": "left"}]}]})"}};

struct Stage {
  ContentFolder folder{files};
  App app{folder.Options()};
  SceneObject& object = Instantiate(*app.Part<Assets>().Load<Template>("bridge"));
  SceneObject& left = *object.At("deck/left");
  ClipPlayer& player = *object.Find<ClipPlayer>();
  Notes& notes = object.Find<Bridge>()->notes;

  void Run(int frames, double seconds = 0.1) {
    for (int i = 0; i < frames; ++i) app.Step(seconds);
  }
  float Height() { return object.GetTransform().LocalPosition().y; }
};

struct Starter : Component {
  void OnEnable() override {
    if (player) player->Play(clip);
  }
  Ref<ClipPlayer> player;
  std::string clip;
};

struct Counter : Component {
  static void Describe(Description& d) { d.Operation("Count", &Counter::Count); }
  void Count(int number) { sum += number; }
  int sum = 0;
};

}  // namespace
REGISTER_TYPE(Bridge)
REGISTER_TYPE(Counter)

TEST(ClipPlayer, PlaysFromStartToEnd) {
  Stage stage;
  ClipState& open = *stage.player.State("open");
  EXPECT_EQ(stage.player.DefaultState(), &open);
  EXPECT_EQ(open.Length(), 1);
  EXPECT_EQ(open.FrameRate(), 10);
  stage.Run(1);
  EXPECT_EQ(stage.Height(), 1);  // nothing plays by itself
  stage.app.Post([&] { stage.player.Play(); });
  stage.Run(1);
  EXPECT_EQ(stage.Height(), 0);  // the frame in which it begins shows the start
  EXPECT_EQ(stage.notes, Notes{"start"});
  stage.Run(5);
  EXPECT_NEAR(open.NormalisedTime(), 0.5f, 1e-5f);
  EXPECT_NEAR(stage.Height(), 1, 1e-5f);
  EXPECT_EQ(stage.object.GetTransform().LocalPosition().x, 3);
  EXPECT_NEAR(stage.left.GetTransform().LocalEulerAngles().z, 40, 1e-3f);
  EXPECT_FALSE(stage.left.IsActive());
  stage.Run(1);
  EXPECT_EQ(stage.notes, (Notes{"start", "middle"}));
  stage.Run(9);
  EXPECT_EQ(stage.notes, (Notes{"start", "middle", "end"}));
  EXPECT_EQ(stage.Height(), 2);  // the last pose stays
  EXPECT_TRUE(stage.left.IsActive());
  EXPECT_FALSE(open.IsEnabled());
  EXPECT_EQ(open.NormalisedTime(), 1);
}

TEST(ClipPlayer, CallsEachEventThatItPasses) {
  struct Case {
    const char* what;
    std::function<void(Stage&, ClipState&)> change;  // after one frame, at 0.1 s
    Notes notes;                                     // in a frame of 0.3 s from there, and three more
  };
  const auto replace = [](const char* text, float time) {
    return [=](Stage&, ClipState& open) { open.Clip().SetEvents({{0.8f, "Hear", "last"}, {time, "Hear", text}}); };
  };
  const Case cases[] = {
      {"plain", [](Stage&, ClipState&) {}, {"start", "middle", "end"}},
      {"a jump", [](Stage&, ClipState& open) { open.SetTime(0.6f); }, {"start", "end"}},
      {"a jump to the end", [](Stage&, ClipState& open) { open.SetNormalisedTime(1); }, {"start"}},
      {"a jump to the start", [](Stage&, ClipState& open) { open.SetTime(0); }, {"start", "start", "middle", "end"}},
      {"no speed", [](Stage&, ClipState& open) { open.SetNormalisedSpeed(0); }, {"start"}},
      {"another clip", [](Stage& stage, ClipState&) { stage.player.Play("close"); }, {"start", "closing"}},
      {"an unknown clip", [](Stage& stage, ClipState&) { stage.player.Play("Close"); }, {"start", "middle", "end"}},
      {"replaced", replace("other", 0.2f), {"start", "other", "last"}},
      {"holds itself", replace("hold", 0.2f), {"start", "hold"}},
      {"starts another", replace("close", 0.2f), {"start", "close", "closing"}},
      {"time stands still", [](Stage& stage, ClipState&) { stage.app.clock.SetTimeScale(0); }, {"start"}},
      {"switched off", [](Stage& stage, ClipState&) { stage.object.SetActive(false); }, {"start"}},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(one.what);
    Stage stage;
    ClipState& open = *stage.player.State("open");
    stage.player.Play("open");
    stage.Run(1);
    one.change(stage, open);
    stage.Run(4, 0.3);
    EXPECT_EQ(stage.notes, one.notes);
    if (one.what == std::string("holds itself")) {
      EXPECT_EQ(open.Time(), 0.2f);  // not where the long frame would end
    }
  }
}

TEST(ClipPlayer, SamplesWithoutEventsAndKeepsCallsMadeWhileInactive) {
  Stage stage;
  stage.object.SetActive(false);
  ClipState& open = *stage.player.State("open");
  stage.player.Play("open");
  open.SetNormalisedSpeed(0);
  open.SetNormalisedTime(0.75f);
  stage.player.Sample();
  EXPECT_NEAR(stage.Height(), 1.5f, 1e-5f);
  EXPECT_EQ(stage.notes, Notes{});

  stage.player.SetPlaysByItself(true);
  stage.player.Play("close");
  EXPECT_FALSE(open.IsEnabled());
  stage.Run(2);
  stage.object.SetActive(true);
  stage.Run(2);
  EXPECT_EQ(stage.Height(), 4.5f);
  stage.object.SetActive(false);
  stage.object.SetActive(true);  // now the default clip plays by itself
  stage.Run(1);
  EXPECT_NEAR(open.Time(), 0.1f, 1e-5f);
}

TEST(ClipPlayer, EndsEvenIfItsLastPoseHidesIt) {
  ContentFolder folder{{{"clips/leave.json", R"({"type": "AnimationClip", "length": 1,
                          "tracks": [{"path": "", "active": [[0, 1], [1, 0]]}],
                          "events": [{"time": 1, "operation": "Count", "number": 2},
                                     {"time": 1, "operation": "Count", "number": 3}]})"},
                        {"ghost.json", R"({"components": [{"type": "ClipPlayer", "clips": ["clips/leave"]},
                                                            {"type": "Counter"}]})"}}};
  App app(folder.Options());
  SceneObject& ghost = Instantiate(*app.Part<Assets>().Load<Template>("ghost"));
  ghost.Find<ClipPlayer>()->Play();
  for (int i = 0; i < 12; ++i) app.Step(0.1);
  EXPECT_FALSE(ghost.IsActive());
  EXPECT_EQ(ghost.Find<Counter>()->sum, 5);
  EXPECT_FALSE(ghost.Find<ClipPlayer>()->IsPlaying());
}

TEST(ClipPlayer, APoseMayStartAClip) {
  for (const char* next : {"open", "close"}) {
    Stage stage;
    auto& starter = stage.left.Add<Starter>();
    starter.player = stage.player;
    starter.clip = next;
    stage.left.SetActive(false);
    stage.player.Play("open");  // which activates it at the start and at the end
    stage.Run(1);
    EXPECT_TRUE(stage.player.State(next)->IsEnabled());
    EXPECT_EQ(stage.player.State("close")->IsEnabled(), next == std::string("close"));
    stage.Run(1);
    EXPECT_NEAR(stage.player.State(next)->Time(), 0.1f, 0.11f);
  }
}

TEST(ClipPlayer, ReportsAPathWithoutAnObject) {
  Stage stage;
  stage.left.SetName("right");
  stage.player.Play("open");
  stage.Run(3);
  EXPECT_TRUE(stage.app.log.Expect(Log::Level::Error, "clip open finds no \"deck/left\""));
  EXPECT_EQ(stage.app.log.Lines().size(), 1u);
}

TEST(ClipPlayer, LoopsQueuesAndStops) {
  ContentFolder folder{{{"clips/wave.json", R"({"type": "AnimationClip", "loops": true, "length": 1,
                          "tracks": [{"path": "", "position": {"y": [[0, 0], [1, 1]]}}],
                          "events": [{"time": 0.5, "operation": "Count", "number": 3}]})"},
                        {"clips/bow.json", R"({"type": "AnimationClip", "length": 1, "tracks": []})"},
                        {"flag.json", R"({"components": [{"type": "ClipPlayer", "clips": ["clips/wave", "clips/bow"]},
                                                           {"type": "Counter"}]})"}}};
  App app(folder.Options());
  SceneObject& flag = Instantiate(*app.Part<Assets>().Load<Template>("flag"));
  ClipPlayer& player = *flag.Find<ClipPlayer>();
  auto run = [&](int frames) {
    for (int i = 0; i < frames; ++i) app.Step(0.1);
  };
  EXPECT_FALSE(player.IsPlaying());
  player.Play("wave");
  run(37);
  EXPECT_EQ(flag.Find<Counter>()->sum, 12);
  EXPECT_TRUE(player.IsPlaying());
  EXPECT_NEAR(player.State("wave")->Time(), 0.7f, 0.11f);
  player.Stop();
  EXPECT_FALSE(player.IsPlaying());

  player.Queue("bow");
  player.Queue("wave");
  run(5);
  EXPECT_TRUE(player.State("bow")->IsEnabled());
  run(8);
  EXPECT_TRUE(player.State("wave")->IsEnabled());
}

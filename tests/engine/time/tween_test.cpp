#include "engine/time/tween.h"

#include "engine/math/curve.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/object/world.h"

namespace {

using Notes = std::vector<std::string>;

class Lamp : public Component {};

struct Stage {
  App app;
  Tweens& tweens = app.Part<Tweens>();
  SceneObject& object = app.Objects().Create("lamp");
  SceneObject& witness = app.Objects().Create("witness");  // is never destroyed
  Lamp& lamp = object.Add<Lamp>();
  Transform& transform = object.GetTransform();
  float glow = 0;
  Notes notes;

  void Run(int frames, double seconds = 0.1) {
    for (int i = 0; i < frames; ++i) app.Step(seconds);
  }
  Tween Glow(float end, float duration) {
    auto get = [this] { return glow; };
    return tweens
        .To(
            &lamp, get, [this](float now) { glow = now; }, end, duration)
        .Ease(Ease::Linear);
  }
  Callback<> Note(std::string text) {
    return Callback<>(&witness, [this, text] { notes.push_back(text); });
  }
};

}  // namespace

TEST(Ease, FollowsItsCurves) {
  struct Case {
    Ease ease;
    float quarter, half;
    float end = 1;
    Flashes flashes = {};
  };
  const Case cases[] = {
      {Ease::Linear, 0.25f, 0.5f},
      {Ease::InQuad, 0.0625f, 0.25f},
      {Ease::OutQuad, 0.4375f, 0.75f},
      {Ease::InOutQuad, 0.125f, 0.5f},
      {Ease::InCubic, 0.015625f, 0.125f},
      {Ease::OutCubic, 0.578125f, 0.875f},
      {Ease::InOutCubic, 0.0625f, 0.5f},
      {Ease::InQuart, 0.00390625f, 0.0625f},
      {Ease::OutQuart, 0.68359375f, 0.9375f},
      {Ease::InOutQuart, 0.03125f, 0.5f},
      {Ease::InQuint, 0.0009765625f, 0.03125f},
      {Ease::OutQuint, 0.7626953f, 0.96875f},
      {Ease::InOutQuint, 0.015625f, 0.5f},
      {Ease::InSine, 0.0761205f, 0.2928932f},
      {Ease::OutSine, 0.3826834f, 0.7071068f},
      {Ease::InOutSine, 0.1464466f, 0.5f},
      {Ease::InExpo, 0.0055243f, 0.03125f},
      {Ease::OutExpo, 0.8232233f, 0.96875f},
      {Ease::InOutExpo, 0.015625f, 0.5f},
      {Ease::InBack, -0.0641366f, -0.0876975f},
      {Ease::OutBack, 0.8174097f, 1.0876975f},
      {Ease::InOutBack, -0.0996818f, 0.5f},
      {Ease::InBounce, 0.0273438f, 0.234375f},
      {Ease::OutBounce, 0.4726563f, 0.765625f},
      {Ease::InOutBounce, 0.1171875f, 0.5f},
      {Ease::OutFlash, 0.4375f, 0.75f},
      {Ease::OutFlash, 1, 0, 0, {4, 0}},
      {Ease::InOutFlash, 0.375f, 0.5f, 0, {2, 1}},
      {Ease::InOutFlash, 0.7109375f, 0.3125f, 0.25f, {3, 0.75f}},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(NameOf(one.ease) + " with " + std::to_string(one.flashes.count) + " flashes");
    EXPECT_EQ(PlaceOf(one.ease, 0, one.flashes), 0);
    EXPECT_NEAR(PlaceOf(one.ease, 0.25f, one.flashes), one.quarter, 1e-6f);
    EXPECT_NEAR(PlaceOf(one.ease, 0.5f, one.flashes), one.half, 1e-6f);
    EXPECT_NEAR(PlaceOf(one.ease, 1, one.flashes), one.end, 1e-6f);
  }
  EXPECT_EQ(FromName<Ease>("InOutFlash"), Ease::InOutFlash);
  EXPECT_EQ(AllOf<Ease>().size(), 27u);
}

// Each case is a tween of the glow to 1 within 0.4 s, in frames of 0.1 s.
TEST(Tween, RunsUntilItCompletesOrIsKilled) {
  struct Case {
    const char* life;
    std::function<void(Stage&, Tween)> atFirst;
    std::function<void(Stage&)> afterTwoFrames;
    std::vector<float> glow;  // after frames 1, 3 and 8
    bool completes;
  };
  const auto nothing = [](auto&&...) {};
  const auto kill = [](auto id) { return [id](Stage& s) { s.tweens.Kill(id); }; };
  const auto stop = [](Stage& s) { s.app.clock.SetTimeScale(0); };
  const auto owned = [](Stage& s, Tween tween) { tween.Id(&s.app.Objects().Create("owner")); };
  const auto endOwner = [](Stage& s) { Destroy(s.app.Objects().FindNamed("owner")); };
  const Case cases[] = {
      {"plain", nothing, nothing, {0.25f, 0.75f, 1}, true},
      {"delayed", [](Stage&, Tween t) { t.Delay(0.2f); }, nothing, {0, 0.25f, 1}, true},
      {"at a speed", [](Stage& s, Tween t) { t.AtSpeed(), s.glow = 0.8f; }, nothing, {0.84f, 0.92f, 1}, true},
      {"killed by its target", nothing, [](Stage& s) { s.tweens.Kill(&s.lamp); }, {0.25f, 0.5f, 0.5f}, false},
      {"killed by number", [](Stage&, Tween t) { t.Id(3424); }, kill(3424), {0.25f, 0.5f, 0.5f}, false},
      {"killed by text", [](Stage&, Tween t) { t.Id("td1"); }, kill("td1"), {0.25f, 0.5f, 0.5f}, false},
      {"another killed", [](Stage&, Tween t) { t.Id("td1"); }, kill("td2"), {0.25f, 0.75f, 1}, true},
      {"killed before it began", [](Stage&, Tween t) { t.Kill(); }, nothing, {0, 0, 0}, false},
      {"target gone", nothing, [](Stage& s) { Destroy(s.object); }, {0.25f, 0.75f, 0.75f}, false},
      {"owner gone", owned, endOwner, {0.25f, 0.75f, 0.75f}, false},
      {"object inactive", nothing, [](Stage& s) { s.object.SetActive(false); }, {0.25f, 0.75f, 1}, true},
      {"time stands still", nothing, stop, {0.25f, 0.5f, 0.5f}, false},
      {"unscaled", [](Stage&, Tween t) { t.Unscaled(); }, stop, {0.25f, 0.75f, 1}, true},
      {"very long frame", nothing, [](Stage& s) { s.Run(1, 100); }, {0.25f, 1, 1}, true},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(one.life);
    Stage stage;
    one.atFirst(stage, stage.Glow(1, 0.4f).OnComplete(stage.Note("done")));
    std::vector<float> glow;
    stage.Run(1);
    glow.push_back(stage.glow);
    stage.Run(1);
    one.afterTwoFrames(stage);
    stage.Run(1);
    glow.push_back(stage.glow);
    stage.Run(5);
    glow.push_back(stage.glow);
    for (size_t i = 0; i < 3; ++i) EXPECT_NEAR(glow[i], one.glow[i], 1e-5f);
    EXPECT_EQ(stage.notes, one.completes ? Notes{"done"} : Notes{});
  }
}

TEST(Tween, SequenceKeepsItsTimingInALateFrame) {
  for (double frame : {0.05, 0.3}) {
    Stage stage;
    auto& tweens = stage.tweens;
    auto sequence = tweens.Sequence("show").Interval(0).Call(stage.Note("at once")).Interval(0.1f);
    sequence.Call(stage.Note("0.1")).Append(stage.Glow(1, 0.1f).OnComplete(stage.Note("0.2")));
    sequence.Append(stage.Glow(3, 0.2f).OnComplete(stage.Note("0.4"))).Call(stage.Note("after"));
    sequence.Insert(0.05f, tweens.Move(stage.transform, {1, 0, 0}, 0.2f).OnComplete(stage.Note("0.25")));
    sequence.OnComplete(stage.Note("end"));
    EXPECT_TRUE(stage.notes.empty());
    stage.Run(frame == 0.3 ? 1 : 6, frame);
    EXPECT_EQ(stage.notes, (Notes{"at once", "0.1", "0.2", "0.25"}));
    EXPECT_NEAR(stage.glow, 2, 1e-4f);
    EXPECT_TRUE(tweens.IsRunning("show"));
    stage.Run(2, frame);
    EXPECT_FALSE(tweens.IsRunning("show"));
    EXPECT_EQ(stage.glow, 3);
    EXPECT_EQ(stage.notes, (Notes{"at once", "0.1", "0.2", "0.25", "0.4", "after", "end"}));
  }
}

TEST(Tween, ParallelSequencesKeepTheirOrderInALateFrame) {
  for (double frame : {0.05, 1.0}) {
    Stage stage;
    auto& tweens = stage.tweens;
    auto first = tweens.Sequence().Interval(0.3f).Call(stage.Note("0.3")).Interval(0.3f).Call(stage.Note("0.6"));
    auto second = tweens.Sequence().Interval(0.1f).Call(stage.Note("0.2")).Interval(0.2f).Call(stage.Note("0.4"));
    auto third = tweens.Sequence().Call(stage.Note("0.25")).Insert(0.25f, tweens.Sequence().Call(stage.Note("0.5")));
    tweens.Sequence().Insert(0, first).Insert(0.1f, second).Insert(0.25f, third).Call(stage.Note("end")).Unscaled();
    stage.Run(frame == 1 ? 1 : 14, frame);
    EXPECT_EQ(stage.notes, (Notes{"0.2", "0.25", "0.3", "0.4", "0.5", "0.6", "end"}));
  }
}

TEST(Tween, RepeatsInLoops) {
  const struct {
    Loops kind;
    int rounds;
    std::vector<float> glow;  // every 0.3 s, with rounds of 0.4 s
  } cases[] = {
      {Loops::Restart, Tween::Endless, {0.75f, 0.5f, 0.25f}},
      {Loops::Yoyo, Tween::Endless, {0.75f, 0.5f, 0.25f}},
      {Loops::Yoyo, 2, {0.75f, 0.5f, 0}},
      {Loops::Incremental, Tween::Endless, {0.75f, 1.5f, 2.25f}},
      {Loops::Incremental, 2, {0.75f, 1.5f, 2}},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(NameOf(one.kind) + " " + std::to_string(one.rounds));
    Stage stage;
    stage.Glow(1, 0.4f).Loop(one.rounds, one.kind).OnComplete(stage.Note("done"));
    for (float expected : one.glow) {
      stage.Run(1, 0.3);
      EXPECT_NEAR(stage.glow, expected, 1e-4f);
    }
    EXPECT_EQ(stage.notes.empty(), one.rounds == Tween::Endless);
    stage.tweens.KillAll();
    EXPECT_FALSE(stage.tweens.IsRunning(&stage.lamp));
  }
}

TEST(Tween, SequencesRestartInEachLoop) {
  for (double frame : {0.1, 2.3}) {
    Stage stage;
    auto clock = stage.tweens.Sequence("clock").Call(stage.Note("tick")).Append(stage.Glow(1, 0.5f));
    clock.Insert(0.25f, stage.tweens.Sequence().Call(stage.Note("tock")))
        .Interval(0.5f)
        .Loop(Tween::Endless)
        .Unscaled();
    stage.Run(frame == 0.1 ? 23 : 1, frame);
    EXPECT_EQ(stage.notes, (Notes{"tick", "tock", "tick", "tock", "tick", "tock"}));
    EXPECT_NEAR(stage.glow, 0.6f, 1e-4f);
    stage.tweens.Kill("clock");
    stage.Run(2, 1);
    EXPECT_EQ(stage.notes.size(), 6u);
  }
}

TEST(Tween, SequenceSchedulesItsPartsWhenItReachesThem) {
  for (double frame : {0.05, 0.3}) {
    Stage stage;
    // Back and forth at one unit per second. Each duration depends on the tween before it.
    auto glow = stage.tweens.Sequence().Append(stage.Glow(0.3f, 1).AtSpeed()).Append(stage.Glow(0, 1).AtSpeed());
    glow.Call(stage.Note("back"));
    Tween late = stage.tweens.Move(stage.transform, {1, 0, 0}, 0.1f);
    auto moves = stage.tweens.Sequence().Append(late.OnComplete(stage.Note("moved")));
    late.Delay(0.2f);
    // Two parallel sequences, which get further parts after they were inserted.
    auto first = stage.tweens.Sequence().Call(stage.Note("1")), second = stage.tweens.Sequence().Interval(0.1f);
    stage.tweens.Sequence().Insert(0, first).Insert(0, second).Call(stage.Note("5"));
    second.Call(stage.Note("2")).Interval(0.15f).Call(stage.Note("4"));
    first.Interval(0.2f).Call(stage.Note("3"));
    stage.Run(frame == 0.3 ? 1 : 6, frame);
    EXPECT_NEAR(stage.glow, 0.3f, 1e-4f);
    EXPECT_EQ(stage.transform.Position().x, 1);
    stage.Run(frame == 0.3 ? 1 : 3, frame);
    EXPECT_NEAR(stage.glow, frame == 0.3 ? 0 : 0.15f, 1e-4f);
    stage.Run(frame == 0.3 ? 0 : 3, frame);
    std::sort(stage.notes.begin(), stage.notes.end(), [](auto& a, auto& b) { return a.size() < b.size(); });
    EXPECT_EQ(stage.notes, (Notes{"1", "2", "3", "4", "5", "back", "moved"}));
  }
}

TEST(Tween, KilledPartsStillTakeTheirTimeInASequence) {
  Stage stage;
  Tween part = stage.Glow(1, 0.5f);
  stage.tweens.Sequence().Append(part).Call(stage.Note("after"));
  stage.Run(1);
  part.Kill();
  stage.Run(3);
  EXPECT_TRUE(stage.notes.empty());
  stage.Run(1);
  EXPECT_EQ(stage.notes, Notes{"after"});
}

TEST(Tween, IsKilledWithItsTarget) {
  Stage stage;
  const auto move = [&] { return stage.tweens.Move(stage.transform, {1, 0, 0}, 5); };
  Tween tween = move();
  stage.tweens.Kill(&stage.object);  // tweens of its transform count as its own
  EXPECT_FALSE(tween.IsRunning());

  Tween().Delay(1).Id("none").OnComplete(stage.Note("never"));  // empty handles do nothing
  TweenSequence().Interval(1).Append(move()).Call(stage.Note("never"));

  Referable gone;  // gone before the tween starts
  const Ref<Referable> lost(gone);
  gone.BecomeGone();
  stage.tweens.Sequence(&gone).Call(stage.Note("never"));
  stage.tweens.Sequence(lost).Call(stage.Note("never"));
  stage.Run(2);
  EXPECT_TRUE(stage.notes.empty());
}

TEST(Tween, AnimatesColours) {
  Stage stage;
  Colour colour = Colour::Black;
  auto get = [&] { return colour; };
  stage.tweens
      .To(
          &stage.lamp, get, [&](const Colour& now) { colour = now; }, {1, 0.5f, 0, 1}, 0.2f)
      .Ease(Ease::Linear);
  stage.Run(1);
  EXPECT_NEAR(colour.r, 0.5f, 1e-5f);
  EXPECT_NEAR(colour.g, 0.25f, 1e-5f);
}

TEST(Tween, CountsFromEachNumberToTheNext) {
  Stage stage;
  std::vector<int> numbers{-2};
  stage.tweens.Count(-2, 9, 0.4f, Callback<int, int>(&stage.witness, [&](int previous, int now) {
    EXPECT_EQ(previous, numbers.back());
    numbers.push_back(now);
  }));
  stage.Run(9);
  EXPECT_EQ(numbers, (std::vector<int>{-2, 3, 6, 8, 9}));

  Tween lost = stage.tweens.Count(0, 9, 5, Callback<int, int>(&stage.lamp, [](int, int) {}));
  Destroy(stage.object);
  stage.Run(1);
  EXPECT_FALSE(lost.IsRunning());
}

TEST(Tween, CallsMayStartAndKillTweens) {
  Stage stage;
  auto restart = [&] {
    stage.notes.push_back("restarted");
    stage.tweens.Kill("loop");
    stage.tweens.Sequence("loop").Call(stage.Note("again"));
  };
  Tween killed = stage.Glow(1, 5);
  stage.tweens.Sequence("loop").Call(&stage.witness, restart).Call(stage.Note("not reached"));
  stage.tweens.Sequence().Call(&stage.witness, [&] { killed.Kill(); });
  stage.tweens.Sequence()
      .Call(&stage.witness, [] { throw std::runtime_error("broken bulb"); })
      .Call(stage.Note("next"));
  stage.Run(1);
  EXPECT_EQ(stage.notes, (Notes{"restarted", "next"}));
  EXPECT_TRUE(stage.app.log.Expect(Log::Level::Exception, "broken bulb"));
  EXPECT_EQ(stage.app.log.Lines().back().about, "witness");
  const float glow = stage.glow;
  stage.Run(2);
  EXPECT_EQ(stage.notes, (Notes{"restarted", "next", "again"}));
  EXPECT_EQ(stage.glow, glow);
}

TEST(Tween, MovesRotatesAndScales) {
  Stage stage;
  Transform& transform = stage.transform;
  transform.SetEulerAngles({0, 350, 0});
  stage.tweens.Move(transform, {2, 0, 0}, 0.2f).Ease(Curve({{0, 0}, {1, 0.5f}}));
  stage.tweens.Scale(transform, {3, 1, 1}, 0.2f);  // OutQuad by default
  stage.tweens.Rotate(transform, Quaternion::FromEuler({0, 10, 0}), 0.2f).Ease(Ease::Linear);
  stage.Run(1);
  EXPECT_NEAR(transform.LocalScale().x, 2.5f, 1e-5f);
  EXPECT_NEAR(Angle(transform.Rotation(), Quaternion::Identity), 0, 0.1f);
  stage.Run(1);
  EXPECT_EQ(transform.Position(), (Vector3{1, 0, 0}));
  EXPECT_EQ(transform.LocalScale(), (Vector3{3, 1, 1}));

  const Quaternion start = transform.Rotation();
  stage.tweens.Spin(transform, {0, 0, 720 + 90}, 0.9f).Ease(Ease::Linear);
  stage.Run(1);
  EXPECT_NEAR(Angle(transform.Rotation(), Quaternion::FromEuler({0, 0, 90}) * start), 0, 0.1f);
  stage.Run(8);
  EXPECT_NEAR(Angle(transform.Rotation(), Quaternion::FromEuler({0, 0, 90}) * start), 0, 0.1f);
  EXPECT_FALSE(stage.tweens.IsRunning(&transform));

  const Vector3 scale = transform.LocalScale();
  float largest = 0;
  stage.tweens.Punch(transform, Vector3::One, 0.5f);
  for (int i = 0; i < 10; ++i) {
    if (i == 2) stage.tweens.Punch(transform, Vector3::One, 0.5f);  // while the first one still swings
    stage.Run(1);
    largest = std::max(largest, transform.LocalScale().y - scale.y);
  }
  EXPECT_GT(largest, 0.6f);
  EXPECT_LT(Distance(transform.LocalScale(), scale), 1e-5f);

  stage.tweens.Move(transform, {0, 0, 0}, 5).Id("on its way");
  Destroy(stage.object);
  stage.Run(1);
  EXPECT_FALSE(stage.tweens.IsRunning("on its way"));
}

// The first start of the game, as new players of all kinds go through it.
#include "engine/input/input.h"
#include "engine/network/relay_client.h"
#include "game/match/game_manager.h"
#include "game/match/scene_library.h"
#include "game/match/tutorial_manager_runner.h"
#include "game/match/tutorial_radar.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/player_persistent_state.h"
#include "game/vehicles/car.h"
#include "tests/support/app_test.h"

namespace {

enum class Controls { Keys, Fingers, Mouse };

class Tutorial : public AppTest {
 protected:
  Tutorial() : AppTest({}, {.scene = "level loader"}) {}

  template <class F>
  bool Await(F holds, double seconds = 10) {
    for (int left = static_cast<int>(seconds * 60); left > 0 && !holds(); --left) Step();
    return holds();
  }
  bool AwaitState(TutorialState state, double seconds = 10) {
    return Await([&] { return Runner() && Runner()->CurrentState() == state; }, seconds);
  }

  GameManager& Manager() { return *GameManager::Instance(); }
  TutorialManagerRunner* Runner() {
    return GameManager::Instance() ? dynamic_cast<TutorialManagerRunner*>(&Manager().SceneRunner()) : nullptr;
  }
  Car* Player() { return Manager().CurrentPlayerCar(); }

  // ---- What the player does. Places are pixels of the usual window.
  void Press(Key key, const Vector2& button, bool held) {
    Input& input = app.Part<Input>();
    if (controls == Controls::Keys) return input.SetKey(key, held);
    const int64_t source = controls == Controls::Mouse ? Input::Mouse : static_cast<int64_t>(key);
    input.SetTouch(source, held ? TouchPhase::Began : TouchPhase::Ended, button);
  }
  void Tap(Key key, const Vector2& button) {
    Press(key, button, true);
    Step(5);
    Press(key, button, false);
    Step(5);
  }
  void Continue() { Tap(Key::Space, {640, 191}); }
  void Fire() { Tap(Key::Space, {1170, 326}); }
  void Steer(int direction) {
    const int before = std::exchange(_direction, direction);
    if (before == direction) return;
    if (before) Press(before < 0 ? Key::Left : Key::Right, before < 0 ? Vector2{110, 110} : Vector2{1170, 110}, false);
    if (direction) {
      Press(direction < 0 ? Key::Left : Key::Right, direction < 0 ? Vector2{110, 110} : Vector2{1170, 110}, true);
    }
  }
  void DriveTo(const ITargetFinder& finder) {
    Transform* target = Player() ? finder.GetTarget(Manager(), Player()->GetTransform().Position()) : nullptr;
    if (!target) return Steer(0);
    const Vector3 way = Player()->GetTransform().InverseTransformPoint(target->Position());
    Steer(std::fabs(way.x) < 0.15f * std::fabs(way.z) && way.z > 0 ? 0 : way.x < 0 ? -1 : 1);
  }
  // Drives to such things until the lesson is another one.
  bool Learn(const ITargetFinder& finder, TutorialState next) {
    Steer(1);
    Step(6);
    auto isDone = [&] {
      DriveTo(finder);
      return Runner()->CurrentState() == next;
    };
    const bool done = Await(isDone, 30);
    Steer(0);
    return done;
  }

  Controls controls = Controls::Keys;

 private:
  int _direction = 0;
};

}  // namespace

TEST_F(Tutorial, LeadsFromTheFirstStartIntoADesertMatch) {
  ASSERT_TRUE(AwaitState(TutorialState::Intro));
  Pass(8);
  for (int i = 0; i < 10 && Runner()->CurrentState() == TutorialState::Intro; ++i) Continue();
  ASSERT_EQ(Runner()->CurrentState(), TutorialState::ControlDemo);
  Pass(3);
  ASSERT_TRUE(Learn(CrownTargetFinder(), TutorialState::CollectMoreTrophies));
  printf("first crown %f\n", app.clock.RealNow());
  ASSERT_TRUE(Learn(CrownTargetFinder(), TutorialState::CollectingPowerup));
  printf("crowns %f\n", app.clock.RealNow());
  ASSERT_TRUE(Learn(PowerUpTargetFinder(), TutorialState::CollectPowerup));
  printf("powerup %f\n", app.clock.RealNow());
  Pass(2);
  Fire();
  ASSERT_EQ(Runner()->CurrentState(), TutorialState::PowerupUsed);
  printf("fired %f\n", app.clock.RealNow());
  Pass(12);
  for (int i = 0; i < 30 && Runner()->CurrentState() == TutorialState::PowerupUsed; ++i) Continue();
  printf("continued %f\n", app.clock.RealNow());
  ASSERT_TRUE(Learn(CrownTargetFinder(), TutorialState::WarmupGame));
  printf("free %f\n", app.clock.RealNow());
  auto isOver = [&] {
    if (Player()) DriveTo(CrownTargetFinder());
    return PlayerPersistentState::Load().completeTutorial;
  };
  ASSERT_TRUE(Await(isOver, 600));
  printf("over %f score %d\n", app.clock.RealNow(), PlayerPersistentState::Load().Coins());
  ASSERT_TRUE(Await([&] { return SceneLibrary::GetLevelName() == "Desert" && Player(); }, 60));
}

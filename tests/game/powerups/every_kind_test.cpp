// Each kind of the game at each level, through its whole life, seen by two players.
#include "engine/object/world.h"
#include "engine/physics/rigid_body.h"
#include "game/match/game_manager.h"
#include "game/powerups/power_up_library.h"
#include "tests/game/powerups/arena.h"
#include "tests/support/peers.h"

namespace {

int CountBelow(const SceneObject& object) {
  int count = 1;
  for (const SceneObject* child : object.Children()) count += CountBelow(*child);
  return count;
}

// All that a power-up could leave behind.
std::map<std::string, float> TraceOf(App& app, int id) {
  App::Scope scope(app);
  int objects = 0;
  for (const SceneObject* root : app.Objects().AllRoots()) {
    if (!root->Name().empty()) objects += CountBelow(*root);  // pools of effects have no name, and grow
  }
  const Car& car = *GameManager::Instance()->FindCar(id);
  const RigidBody& body = car.RigidBody();
  return {{"objects", objects},
          {"state", static_cast<int>(car.State())},
          {"mass", body.Mass()},
          {"rotation frozen", body.IsRotationFrozen()},
          {"centre of mass", body.CentreOfMass().y},
          {"greatest speed", car.MaxVelocity()},
          {"visible", car.Visible()}};
}

}  // namespace

TEST(EveryKind, LeavesNothingBehindOnAnyPeer) {
  Peers peers({.line = {.delay = 0.06}});
  App& anna = peers.AddTo("arena");
  App& ben = peers.AddTo("arena");
  for (App* app : {&anna, &ben}) MakeArena(*app);
  Car& car = SpawnCar(anna, "chuck", {}, 0, VehicleController::Tester, 35);  // who may have all of them
  Car& victim = SpawnCar(ben, "chuck", {0, 0, 14}, 180);
  peers.Pass(10);  // nobody is protected any more
  const int id = car.ViewID();
  const auto before = TraceOf(anna, id), beforeThere = TraceOf(ben, id);
  const auto kinds = peers.In(anna, [] { return PowerUpLibrary::Instance()->LeveledPowerups(); });
  for (auto& kind : kinds) {
    for (int level = 1; level <= kind->MaxLevel(); ++level) {
      for (const bool again : {false, true}) {
        SCOPED_TRACE(NameOf(kind->PowerUpType()) + " " + std::to_string(level) + (again ? ", fired twice" : ""));
        peers.In(ben, [&] { victim.SetHealth(500); });
        Give(car, kind->PowerUpType(), level);
        peers.Pass(0.4);
        peers.In(anna, [&] { car.PowerUp(); });
        EXPECT_TRUE(peers.Until([&] { return TraceOf(ben, id) != beforeThere; }, 1)) << "nobody else sees it";
        peers.Pass(2.1);
        if (again) peers.In(anna, [&] { car.PowerUp(); });
        EXPECT_TRUE(peers.Until([&] { return !car.HasPowerup(); }, 40));
        peers.Until([&] { return TraceOf(anna, id) == before && TraceOf(ben, id) == beforeThere; }, 70);
        EXPECT_EQ(TraceOf(anna, id), before);
        EXPECT_EQ(TraceOf(ben, id), beforeThere);
        if (testing::Test::HasFailure()) return;
      }
    }
  }
}

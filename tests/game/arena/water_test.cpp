// Cars that fall into water come back on land if they survive.
#include "game/match/game_manager.h"
#include "tests/game/arena/trial_match.h"

namespace {

// The ground ends at x = 10. Beyond it is water, 3 m deep, with an island on which no car may be put.
const char* const Shore = R"([
    { "name": "land", "components": [
        { "type": "BoxCollider", "centre": [0, -0.5, 0], "size": [20, 1, 60] },
        { "type": "BoxCollider", "centre": [24, -0.5, 0], "size": [8, 1, 8] },
        { "type": "NavigationMesh", "areas": [{ "name": "No Spawn", "centre": [24, 0, 0], "size": [10, 4, 10] }] }] },
    { "name": "water", "template": "templates/arena/water-zone", "position": [30, -3, 0],
      "change": { "": { "BoxCollider": { "size": [60, 3, 80] }, "WaterZone": { "_overrideGlobalDamage": true, "_damage": 50 } } } }])";

std::string ShoreWithExit(const std::string& place) {
  std::string shore = Shore;
  shore.pop_back();
  return shore + R"(, { "name": "exit", "template": "templates/arena/submarine-exit", )" + place + R"( },
      { "name": "entry", "position": [15, -3, 0], "components": [{ "type": "SubmarineEntry", "_subMarineExit": "exit" }] }])";
}

}  // namespace

TEST(Water, PutsSurvivorsBackOnLand) {
  TrialMatch match(Shore, false);
  Car& anna = match.Join({0, 0, 0});
  Car& ben = match.Join({0, 0, 10});
  const int health = anna.Health();
  anna.GetTransform().SetPosition({17, -1, 0});
  ASSERT_TRUE(match.peers.Until([&] { return anna.IsSinking(); }));
  ASSERT_TRUE(match.peers.Until([&] { return !anna.IsSinking(); }));
  EXPECT_EQ(anna.Health(), health - 50);
  const Vector3 place = anna.GetTransform().Position();
  EXPECT_NEAR(place.x, 4, 1.2f);  // the mesh ends a little before the shore
  EXPECT_NEAR(place.y, 5, 0.5f);
  EXPECT_LT(anna.GetTransform().Forward().x, -0.99f);
  match.peers.Pass(0.15);
  EXPECT_EQ(anna.GetTransform().Position(), place);  // out of the simulation for a moment
  EXPECT_LT(Distance(match.CopyOf(anna, ben.GetApp())->GetTransform().Position(), place), 1);
  match.peers.Pass(1.5);
  EXPECT_NEAR(anna.GetTransform().Position().y, 0, 0.3f);

  ben.SetHealth(40);
  const Ref<Car> lost = ben;
  ben.GetTransform().SetPosition({17, -1, 10});
  match.peers.Pass(2);
  EXPECT_FALSE(lost);
}

TEST(Water, SubmarinesDive) {
  TrialMatch match(ShoreWithExit(R"("position": [12, -1, 20], "rotation": [-25, -90, 0])"), false);
  Car& anna = match.Join({0, 0, 0}, "deep-diver");
  Car& ben = match.Join({0, 0, 10}, "deep-diver");
  const int health = anna.Health();
  const auto dive = [&](Car& car) { car.GetTransform().SetPosition({17, -1, 0}); };
  const auto isBack = [&](Car& car) {
    const Vector3 place = car.GetTransform().Position();
    return place.y > -0.1f && std::fabs(place.z - 20) < 3;
  };
  dive(anna);
  match.peers.Pass(0.3);
  dive(ben);  // he has to wait until the exit is free
  match.peers.Pass(1.5);
  EXPECT_TRUE(isBack(anna));
  EXPECT_TRUE(isBack(*match.CopyOf(anna, ben.GetApp())));
  EXPECT_FALSE(isBack(ben));
  ASSERT_TRUE(match.peers.Until([&] { return isBack(ben); }));
  EXPECT_EQ(anna.Health(), health);
  match.peers.Pass(2);
  dive(anna);  // too soon
  ASSERT_TRUE(match.peers.Until([&] { return anna.Health() == health - 50; }));

  // A dive that has begun goes on when the connection is lost.
  match.peers.Pass(20);
  dive(ben);
  match.peers.Pass(0.65);
  match.peers.In(ben.GetApp(), [] { GameManager::Instance()->SwitchToSinglePlayerMode(true); });
  ASSERT_TRUE(match.peers.Until([&] { return isBack(ben); }));
}

TEST(Water, SubmarinesSurfaceEvenIfTheirPlayerFallsSilent) {
  for (const double moment : {0.2, 0.8, 1.0}) {  // after the dive began
    TrialMatch match(ShoreWithExit(R"("position": [-6, 0.5, -25], "rotation": [-25, 0, 0])"), false);
    match.Join({0, 0, 0});
    const Ref<Car> ben = match.Join({0, 0, 10}, "deep-diver");
    const int health = ben->Health();
    ben->GetTransform().SetPosition({17, -1, 0});
    match.peers.Pass(moment);
    match.peers.LineOf(ben->GetApp()).Silence();
    match.peers.Pass(3.5);
    match.peers.LineOf(ben->GetApp()).Silence(false);
    match.peers.Pass(1);
    ASSERT_TRUE(ben) << moment;
    EXPECT_EQ(ben->Health(), health) << moment;
    EXPECT_GT(ben->GetTransform().Position().y, -1) << moment;
  }
}

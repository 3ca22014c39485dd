// Barrels stand and explode for all players alike.
#include "game/match/game_manager.h"
#include "tests/game/arena/trial_match.h"
#include "tests/game/vehicles/cars.h"

namespace {

class Barrels : public testing::Test {
 protected:
  int Standing(const std::string& barrel) {  // the number of players for whom it stands
    int count = 0;
    for (App* app : match.peers.All()) count += match.Object(*app, barrel).IsActive();
    return count;
  }

  TrialMatch match{R"([{ "name": "near", "template": "templates/arena/barrel", "position": [0, 0, 10],
                         "change": { "": { "ExplosiveBarrel": { "_damage": 50, "_respawnRate": 10 } } } },
                       { "name": "far", "template": "templates/arena/barrel", "position": [0, 0, 60] },
                       { "name": "own", "template": "templates/arena/barrel", "position": [30, 0, 0],
                         "change": { "": { "ExplosiveBarrel": null } }, "components": [{ "type": "ExplosiveBarrelLocal" }] }])"};
  Car& anna = match.Join({0, 0, -20});
  Car& ben = match.Join({0, 0, 0});
};

}  // namespace

TEST_F(Barrels, BlowUpForAllAndComeBackWhenNobodyIsNear) {
  const float beside = ben.BoundsExtents().x + 0.85f;
  Car& bot = SpawnCar(ben.GetApp(), "chuck", {beside, 0, 10});
  anna.GetTransform().SetPosition({-beside, 0, 10});
  match.peers.Pass(0.3);
  const int health = ben.Health();
  ben.GetTransform().SetPosition({0, 0, 8});
  match.peers.Pass(0.3);
  EXPECT_EQ(Standing("near"), 0);
  EXPECT_EQ(Standing("far"), 2);
  EXPECT_EQ(ben.Health(), health - 50);
  EXPECT_EQ(bot.Health(), health - 50);
  EXPECT_EQ(anna.Health(), health);  // only her own peer's barrels hurt her car
  EXPECT_GT(bot.VelocityVector().x, 1);

  match.Join({0, 0, 90});
  EXPECT_EQ(Standing("near"), 0);
  match.peers.In(ben.GetApp(), [&] { bot.ReturnToPool(); });
  ben.GetTransform().SetPosition({0, 0, -40});
  anna.GetTransform().SetPosition({0, 0, 12});
  match.peers.Pass(11);
  EXPECT_EQ(Standing("near"), 0);
  anna.GetTransform().SetPosition({0, 0, -60});
  match.peers.Pass(10);
  EXPECT_EQ(Standing("near"), 3);
}

TEST_F(Barrels, KeepTheirTimeWhenTheMasterLeaves) {
  const auto destroyWithin = [&](float radius) {
    match.peers.In(anna.GetApp(), [&] { GameManager::Instance()->DestroyBarrelWithinRange({0, 0, 8}, radius); });
    match.peers.Pass(0.2);
  };
  destroyWithin(2);  // the barrel is exactly on the sphere
  EXPECT_EQ(Standing("near"), 2);
  destroyWithin(2.1f);
  EXPECT_EQ(Standing("near"), 0);
  match.peers.Pass(4);
  match.peers.Remove(anna.GetApp());
  match.peers.Pass(5);
  EXPECT_EQ(Standing("near"), 0);
  match.peers.Pass(1.5);
  EXPECT_EQ(Standing("near"), 1);
}

TEST_F(Barrels, GoOnInSinglePlayerMode) {
  match.peers.In(ben.GetApp(), [] { GameManager::Instance()->SwitchToSinglePlayerMode(true); });
  match.peers.Pass(0.5);
  ben.GetTransform().SetPosition({0, 0, 8});
  match.peers.Pass(0.3);
  EXPECT_FALSE(match.Object(ben, "near").IsActive());
  EXPECT_TRUE(match.Object(anna, "near").IsActive());
  ben.GetTransform().SetPosition({0, 0, -40});
  match.peers.Pass(10);
  EXPECT_TRUE(match.Object(ben, "near").IsActive());
}

TEST_F(Barrels, CanBeLocalToEachPlayer) {
  ben.GetTransform().SetPosition({30, 0, -2});
  match.peers.Pass(0.3);
  EXPECT_FALSE(match.Object(ben, "own").IsActive());
  EXPECT_TRUE(match.Object(anna, "own").IsActive());
  ben.GetTransform().SetPosition({0, 0, -40});
  match.peers.Pass(10);
  EXPECT_TRUE(match.Object(ben, "own").IsActive());
}

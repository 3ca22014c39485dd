// What a wreck leaves behind.
#include "engine/object/world.h"
#include "game/match/coin_drop.h"
#include "tests/game/arena/trial_match.h"

TEST(DroppedCrowns, AreAsManyAsTheScoreIsWorth) {
  TrialMatch match(R"([{ "name": "ways", "components": [{ "type": "NavigationMesh", "radius": 1.6 }] }])");
  Car& anna = match.Join({0, 0, 0});
  Car& ben = match.Join({0, 0, 60});
  match.peers.In(ben.GetApp(), [&] {
    ben.SetScore(4);
    ben.AddLife(-ben.Health(), -1, DamageContext::Barrel, false, PowerupType::None, false);
  });
  match.peers.Pass(1);
  EXPECT_EQ(anna.GetApp().Objects().FindAll<CoinDrop>().size(), 4u);
}

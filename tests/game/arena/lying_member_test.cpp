// A member of the room sends false claims: the others ignore them.
#include "engine/network/relay_client.h"
#include "engine/object/world.h"
#include "game/library/power_up_library.h"
#include "game/match/coin_drop_manager.h"
#include "game/match/coin_manager.h"
#include "game/match/game_manager.h"
#include "game/powerups/powerup_manager.h"
#include "game/powerups/weapons/land_mine.h"
#include "game/powerups/weapons/projectile_library.h"
#include "game/powerups/weapons/projectile_manager.h"
#include "game/powerups/weapons/shot.h"
#include "tests/game/arena/trial_match.h"
#include "tests/game/powerups/arena.h"

namespace {

class LyingMember : public testing::Test {
 protected:
  LyingMember() {
    match.peers.In(anna.GetApp(), [] {  // a bot came with the first player, and would collect things
      const std::vector<Car*> cars = GameManager::Instance()->ActiveCars();
      for (Car* car : cars) {
        if (car->IsLocalAI()) car->ForceKill();
      }
    });
    match.peers.Pass(0.5);
  }
  static std::string Pieces() {
    std::string pieces = R"([{ "name": "box", "template": "powerups/box/power-up-box", "position": [60, 0, -30] },
        { "name": "land", "components": [
            { "type": "BoxCollider", "centre": [0, -0.5, 0], "size": [400, 1, 400] }, { "type": "NavigationMesh" }] })";
    for (int i = 0; i < 30; ++i) {
      pieces +=
          R"(, { "template": "templates/arena/crown-point", "position": [)" + std::to_string(3 * i) + ", 0, 30] }";
    }
    return pieces + "]";
  }
  template <class F>
  void Lie(F&& lie) {
    match.peers.In(mallory.GetApp(), lie);
    match.peers.Pass(1);
  }
  // As seen by both other players.
  int Crowns() {
    const auto count = [](App& app) {
      App::Scope scope(app);
      const auto& points = GameManager::Instance()->CrownManager()->Spawners();
      return static_cast<int>(std::count_if(points.begin(), points.end(), [](auto* one) { return one->Visible(); }));
    };
    EXPECT_EQ(count(anna.GetApp()), count(ben.GetApp()));
    return count(anna.GetApp());
  }
  bool HasBox() {
    return match.peers.In(ben.GetApp(),
                          [] { return GameManager::Instance()->PowerUpManager()->Spawners()[0]->Visible(); });
  }
  static NetworkView& Game() { return GameManager::Instance()->View(); }

  TrialMatch match{Pieces(), false};
  Car& anna = match.Join({0, 0, 0});  // the master
  Car& ben = match.Join({10, 0, 0});
  Car& mallory = match.Join({0, 0, -150});
};

}  // namespace

TEST_F(LyingMember, CannotEmptyOrFillTheArena) {
  const int crowns = Crowns();
  ASSERT_GT(crowns, 0);
  ASSERT_TRUE(match.peers.Until([&] { return HasBox(); }, 20));
  for (const int flags : {0, -1}) {
    Lie([&] {
      mallory.GetApp().Part<RelayClient>().SetProperties(
          Table{{"cA", flags}, {"cB", flags}, {"pA", flags}, {"pB", flags}});
    });
    EXPECT_EQ(Crowns(), crowns);
    EXPECT_TRUE(HasBox());
  }
  // From afar, repeatedly.
  for (int times = 0; times < 3; ++times) {
    Lie([] {
      for (int i = 0; i < 30; ++i) Game().Call(&GameManager::RPCCollectCoin, NetworkTargets::AllViaServer, i);
      Game().Call(&GameManager::RPCCollectPowerup, NetworkTargets::AllViaServer, PowerupType::Boost, 0);
    });
  }
  EXPECT_EQ(Crowns(), crowns);
  EXPECT_TRUE(HasBox());
  // Those that have not appeared yet.
  mallory.GetTransform().SetPosition({45, 0, 10});
  match.peers.Pass(0.5);
  for (int times = 0; times < 3; ++times) {
    Lie([] {
      for (int i = 0; i < 30; ++i) Game().Call(&GameManager::RPCCollectCoin, NetworkTargets::AllViaServer, i);
    });
  }
  match.peers.Pass(8);
  EXPECT_EQ(Crowns(), crowns);
}

TEST_F(LyingMember, CannotOrderCrowns) {
  Lie([&] {
    for (const Vector3& place : {anna.GetTransform().Position(), mallory.GetTransform().Position()}) {
      for (int times = 0; times < 5; ++times) CoinDropManager::SpawnCoin(place, 50, 0);
    }
  });
  EXPECT_TRUE(anna.GetApp().Objects().FindAll<CoinDrop>().empty());
}

TEST_F(LyingMember, CannotFireWhatItDoesNotHold) {
  const int health = anna.Health(), wreck = ben.ViewID();
  const Vector3 place = anna.GetTransform().Position();
  const auto fire = [&] {
    auto& shots = *ProjectileManager::Instance()->GetObject().Find<NetworkView>();
    const auto& all = ProjectileLibrary::Instance()->ProjectileDefinitions();
    for (size_t i = 0; i < all.size(); ++i) {
      const Table shot{{Shot::KEY_PROJECTILE, static_cast<uint8_t>(i)},
                       {Shot::KEY_ORIGIN, place + Vector3{0, 1, -3}},
                       {Shot::KEY_FORWARD, Vector3::Forward},
                       {Shot::KEY_VELOCITY, Vector3::Zero},
                       {Shot::KEY_TARGET, anna.ViewID()},
                       {Shot::KEY_POSITION, place},
                       {Shot::KEY_INDEX, 0},
                       {Shot::KEY_POWERUPTYPE, PowerupType::Turret}};
      for (const int owner : {mallory.ViewID(), wreck, 77777}) {
        Table own = shot, left = shot, persistent = shot;
        own.Set(Shot::KEY_OWNER, owner);
        left.Set(Shot::KEY_TOGGLE_OWNER, owner);
        left.Set(Shot::KEY_TOGGLE_VELOCITY, Vector3::Zero);
        persistent.Set(Shot::KEY_ROOM_OWNER, owner);
        persistent.Set(Shot::KEY_TIME_LEFT, 5.0f);
        shots.Call(&ProjectileManager::RunRPC, NetworkTargets::Others, uint8_t{2}, own);
        shots.Call(&ProjectileManager::RunRPC, NetworkTargets::Others, uint8_t{15}, left);
        shots.Call(&ProjectileManager::RunRPCPersistent, NetworkTargets::MasterClient, persistent);
      }
    }
  };
  Lie(fire);
  mallory.GetTransform().SetPosition({3, 0, -5});
  match.peers.Pass(0.5);
  Lie(fire);
  // A weapon that another player just had.
  Give(ben, PowerupType::LandMine);
  match.peers.Pass(0.5);
  match.peers.In(ben.GetApp(), [&] { ben.ForceKill(); });
  match.peers.Pass(0.5);
  Lie(fire);
  match.peers.Pass(3);
  EXPECT_EQ(anna.Health(), health);
  EXPECT_TRUE(anna.GetApp().Objects().FindAll<AbstractSpawnableWeapon>().empty());
}

// Another member of the room sends arbitrary data. The game must go on, and no car may be lost.
#include <cmath>
#include <cstdlib>

#include "engine/network/relay_client.h"
#include "engine/object/describe.h"
#include "engine/object/world.h"
#include "engine/physics/rigid_body.h"
#include "game/match/game_manager.h"
#include "tests/game/vehicles/cars.h"
#include "tests/support/peers.h"

namespace {

class Hostile {
 public:
  explicit Hostile(uint64_t seed) : _random(seed) {}

  void Act(App& app) {
    auto& client = app.Part<RelayClient>();
    const char* const templates[] = {"chuck", "Persistent/Dropped Crown", "game", "skyline", "no such thing"};
    if (Draw(10) == 0) client.CreateOwned(templates[Draw(5)], AnyVector(), {}, AnyArray());
    if (Draw(5) == 0) client.SetProperties({{AnyKey(), AnyValue()}});
    if (Draw(5) == 0) client.SetMyProperties({{AnyKey(), AnyValue()}});
    std::vector<NetworkView*> views = app.Objects().FindAll<NetworkView>();
    if (views.empty()) return;
    NetworkView& view = *views[static_cast<size_t>(Draw(static_cast<int>(views.size())))];
    if (Draw(10) == 0) view.RequestOwnership();
    for (auto& component : view.GetObject().Components()) {
      for (const OperationInfo& operation : component->Type().description.Operations()) {
        if (operation.isRemote && Draw(4) == 0) view.Call(operation.name, NetworkTargets::Others, Fitting(operation));
      }
    }
  }

 private:
  int Draw(int end) { return static_cast<int>(_random.Value() * static_cast<float>(end)) % end; }
  float AnyFloat() {
    const float floats[] = {0, 1, -1, 1e-30f, 1e6f, -1e20f, 3e38f};
    return floats[Draw(7)];
  }
  Vector3 AnyVector() { return Draw(2) ? Vector3{AnyFloat(), AnyFloat(), AnyFloat()} : Vector3{3, 1, 3}; }
  int AnyInt() {
    const int ints[] = {0, 1, -1, 7, 255, 1001, 2001, 3001, -2147483647, 2147483647};
    return ints[Draw(10)];
  }
  Table::Key AnyKey() {
    const char* const keys[] = {"cr", "bA", "cA", "cB", "pA", "pB", "map", "ct", "x"};
    return Draw(3) ? Table::Key(keys[Draw(9)]) : Table::Key(Draw(256));
  }
  Value AnyValue(int level = 0) {
    switch (Draw(level < 2 ? 13 : 11)) {
      case 0:
        return {};
      case 1:
        return Draw(2) == 1;
      case 2:
        return static_cast<uint8_t>(Draw(256));
      case 3:
        return static_cast<int16_t>(AnyInt());
      case 4:
      case 5:
        return AnyInt();
      case 6:
        return int64_t{AnyInt()} << Draw(32);
      case 7:
        return AnyFloat();
      case 8:
        return double{AnyFloat()};
      case 9:
        return std::string(static_cast<size_t>(Draw(50)), '%');
      case 10:
        return AnyVector();
      case 11:
        return AnyArray(level + 1);
      default: {
        Table table;
        for (int i = Draw(12); i > 0; --i) table.Set(Draw(9), AnyValue(level + 1));
        return table;
      }
    }
  }
  Value::Array AnyArray(int level = 0) {
    Value::Array array;
    for (int i = Draw(6); i > 0; --i) array.push_back(AnyValue(level));
    return array;
  }
  // Arguments that pass the type check, if some tries find any.
  Value::Array Fitting(const OperationInfo& operation) {
    const NetworkMessageInfo info;
    Value::Array arguments;
    for (int tries = 0; tries < 300; ++tries) {
      arguments = AnyArray();
      if (operation.Fits(arguments, &info)) break;
    }
    return arguments;
  }

  Random _random;
};

}  // namespace

TEST(HostileMember, BreaksNothing) {
  const char* given = std::getenv("SEED");
  Peers peers({.line = {.delay = 0.02}});
  App& anna = peers.AddTo("plain");
  App& ben = peers.AddTo("plain");
  App& hostile = peers.AddTo("plain");
  for (App* app : peers.All()) {
    app->log.SetEcho(false);
    MakePlain(*app);
  }
  const Ref<Car> car = SpawnCar(anna, "chuck");
  SpawnCar(ben, "chuck", {20, 0, 0});
  Hostile member(given ? std::strtoull(given, nullptr, 10) : 1);
  for (int frame = 0; frame < 1200; ++frame) {
    peers.In(hostile, [&] { member.Act(hostile); });
    peers.Step();
  }
  EXPECT_TRUE(anna.Part<RelayClient>().IsConnected());
  ASSERT_TRUE(car);
  const Vector3 place = car->GetTransform().Position();
  EXPECT_TRUE(std::isfinite(place.x + place.y + place.z));
  EXPECT_TRUE(std::isfinite(car->RigidBody().Velocity().x));
  // Each refused call ends only itself, and is logged.
  for (App* app : peers.All()) {
    for (Log::Level level : {Log::Level::Error, Log::Level::Exception}) app->log.Expect(level, "");
  }
}

TEST(HostileMember, MakesOnlyWhatTheLibrariesList) {
  Peers peers;
  App& anna = AddToPlain(peers);
  App& hostile = AddToPlain(peers);
  hostile.log.SetEcho(false);
  anna.log.SetEcho(false);
  const char* const refused[] = {"car", "land-mine", "Dropped Crown"};
  peers.In(hostile, [&] {
    for (const char* name : refused) hostile.Part<RelayClient>().CreateOwned(name, {}, {}, {1, 1});
  });
  SpawnCar(hostile, "chuck");
  peers.Pass(1);
  EXPECT_EQ(anna.Objects().FindAll<NetworkView>().size(), 1u);
  EXPECT_EQ(anna.log.Unexpected().size(), std::size(refused));
  for (App* app : peers.All()) {
    for (Log::Level level : {Log::Level::Error, Log::Level::Exception}) app->log.Expect(level, "");
  }
}

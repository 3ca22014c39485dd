// The harness for tests with several peers, and components made for a test.
#include "engine/content/assets.h"
#include "engine/object/world.h"
#include "tests/engine/network/players.h"
#include "tests/support/app_test.h"

namespace {

class Harness : public AppTest {
 protected:
  Harness() : AppTest({{"bell.json", R"({ "components": [{ "type": "NetworkView" }] })"}}) {}
};

}  // namespace

TEST_F(Harness, AddsContentAndMakesComponents) {
  EXPECT_TRUE(app.Part<Assets>().FindTemplate("bell"));
  EXPECT_TRUE(app.Part<Assets>().ReadFile("layers.json"));  // the game's own are there too
  NetworkView& view = Make<NetworkView>(R"({ "othersMayTakeIt": true })");
  EXPECT_TRUE(view.OthersMayTakeIt());
  EXPECT_TRUE(MakeObject(R"({ "name": "a", "template": "bell", "children": [{ "name": "b" }] })").At("b"));
}

TEST_F(Harness, PutsPeersIntoOneRoomAndGivesALineBack) {
  Peers peers({.line = {.delay = 0.15, .jitter = 0.05, .loss = 0.1}, .seed = 7});
  App& anna = peers.AddTo("temple", {.content = content->Options().content});
  App& ben = peers.AddTo("temple", {.content = content->Options().content});
  EXPECT_TRUE(anna.Part<RelayClient>().IsMaster());
  EXPECT_NE(anna.random.Value(), ben.random.Value());

  anna.Part<RelayClient>().CreateOwned("bell", {}, {});
  auto bellsOfBen = [&] { return ben.Objects().FindAll<NetworkView>().size(); };
  EXPECT_TRUE(peers.Until([&] { return bellsOfBen() == 1; }));

  peers.LineOf(ben).Silence();
  EXPECT_TRUE(peers.Until([&] { return !ben.Part<RelayClient>().IsConnected(); }, 6));
  peers.LineOf(ben).Silence(false);
  peers.Enter(ben, "temple");
  EXPECT_TRUE(peers.Until([&] { return anna.Part<RelayClient>().Players().size() == 2; }));
}

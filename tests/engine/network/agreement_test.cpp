// Random test: three players on bad lines act at random for a minute, and join and leave. Afterwards all must agree.
#include <cstdlib>
#include <random>

#include "engine/object/record_text.h"
#include "engine/object/world.h"
#include "tests/engine/network/players.h"

namespace {

class Chaos {
 public:
  explicit Chaos(unsigned seed) : _random(seed) {
    for (const char* name : {"anna", "ben", "cleo"}) {
      Player& player = players.AddConnected(name);
      TestRelay::Link& link = players.LineOf(player);
      link.delay = Draw(150) / 1000.0;
      link.jitter = Draw(100) / 1000.0;
      link.loss = 0.1;
      player.app.log.SetEcho(false);
      player.react = [&client = player.client](const std::string& what) {
        if (what == "join 32758") client.Create("castle");
        if (what == "left") client.DestroyAllHere();  // as the game clears its map
      };
    }
  }

  void Run(double seconds) {
    for (int step = 0; step < seconds * 60; ++step) {
      if (Draw(3) == 0) Act(*players.All()[Draw(3)]);
      players.Step();
    }
  }

  // Everything on which the players of the room must agree.
  static std::string ViewOf(const Player& player) {
    const NetworkRoom& room = *player.client.Room();
    std::string text = "master " + player.client.Master()->NickName() + (room.isOpen ? " open" : " closed");
    text += TextOf(room.properties);
    for (const NetworkPlayer* member : player.client.Players()) {
      text += "\n" + std::to_string(member->Number()) + member->NickName() + TextOf(member->Properties());
    }
    std::map<int, std::string> objects;
    for (const NetworkView* view : Views(player)) {
      objects[view->Id()] = view->Owner() ? std::to_string(view->Owner()->Number()) : "room";
    }
    for (auto& [id, owner] : objects) text += "\n" + std::to_string(id) + " of " + owner;
    return text;
  }

  Players players{Way::InProcess};

 private:
  static constexpr int Keys = 4;

  // In the order of the keys, as the order in a table may differ.
  static std::string TextOf(const Table& table) {
    std::string text;
    for (int key = 0; key < Keys; ++key) {
      const Value* value = table.Find(static_cast<uint8_t>(key));
      text += value ? ' ' + ToText(*value) : " -";
    }
    return text;
  }

  static std::vector<NetworkView*> Views(const Player& player) {
    std::vector<NetworkView*> views = player.app.Objects().FindAll<NetworkView>();
    std::erase_if(views, [&](NetworkView* view) { return player.client.FindView(view->Id()) != view; });
    return views;
  }

  int Draw(int end) { return static_cast<int>(_random() % static_cast<unsigned>(end)); }

  void Act(Player& player) {
    RelayClient& client = player.client;
    if (Draw(30) == 0) client.Hold(Draw(2));  // as when a level loads
    if (Draw(400) == 0) client.SetOffline(Draw(2));
    if (!client.IsConnected()) return void(client.Connect("v1"));
    if (!client.Room()) {
      client.Join("castle");
      return;
    }
    const std::vector<NetworkPlayer*>& members = client.Players();
    const std::vector<NetworkView*> views = Views(player);
    NetworkView* view = views.empty() ? nullptr : views[static_cast<size_t>(Draw(static_cast<int>(views.size())))];
    const int number = Draw(1000);
    switch (Draw(40)) {
      case 0:
        return void(client.Leave());
      case 1:
        return Draw(2) ? client.Disconnect() : players.LineOf(player).Cut();
      case 2:
        return client.SetOpen(true), client.SetOpen(Draw(2));
      case 3:
      case 4:
        return client.SetMaster(*members[static_cast<size_t>(Draw(static_cast<int>(members.size())))]);
      case 5:
        return client.DestroyAll();
      case 6:
      case 7:
      case 8:
      case 9:
        client.SetMyProperties({{static_cast<uint8_t>(Draw(Keys)), number}});
        return;
      case 10:
      case 11:
      case 12:
      case 13:
      case 14:
        return void(client.CreateOwned("crate", {}, {}));
      case 15:
      case 16:
      case 17:
        return void(client.CreateForRoom("crate", {}, {}));
      case 18:
      case 19:
      case 20:
        if (view && view->IsMine()) client.Destroy(view->GetObject());
        return;
      case 21:
      case 22:
      case 23:
      case 24:
      case 25:
      case 26:
        if (view) view->SetOthersMayTakeIt(true), view->RequestOwnership();
        return;
      case 27:
      case 28:
      case 29: {
        const uint8_t key = static_cast<uint8_t>(Draw(Keys));
        const Value* held = client.Room()->properties.Find(key);
        client.SetProperties({{key, number}}, {{key, held ? *held : Value()}});
        return;
      }
      default:
        client.SetProperties({{static_cast<uint8_t>(Draw(Keys)), number}});
        return;
    }
  }

  std::mt19937 _random;
};

// Returns whether the player is in the room with the two others. If not, takes the next step towards it.
bool Returns(RelayClient& client) {
  client.Hold(false);
  if (client.Offline()) client.SetOffline(false);
  if (!client.IsConnected()) client.Connect("v1");
  if (!client.Room()) client.Join("castle");
  if (client.Room() && !client.Room()->isOpen) client.SetOpen(true);
  return client.GetDetail() == RelayClient::Detail::Joined && client.Players().size() == 3;
}

TEST(Agreement, AllSeeTheSameWhenItIsQuiet) {
  const char* given = std::getenv("SEED");
  const char* count = std::getenv("SEEDS");
  const unsigned first = given ? static_cast<unsigned>(std::atoi(given)) : std::random_device()() % 1000000;
  for (unsigned seed = first; seed < first + (count   ? static_cast<unsigned>(std::atoi(count))
                                              : given ? 1
                                                      : 20);
       ++seed) {
    SCOPED_TRACE("again with SEED=" + std::to_string(seed));
    Chaos chaos(seed);
    chaos.Run(60);
    const auto& all = chaos.players.All();
    int quietFrames = 0;
    auto isQuiet = [&] {
      ++quietFrames;
      for (auto& player : all) {
        if (!Returns(player->client)) quietFrames = 0;
      }
      return quietFrames > 600;  // lost messages have been sent again
    };
    ASSERT_TRUE(chaos.players.Until(isQuiet, 30));
    for (auto& player : all) EXPECT_EQ(chaos.ViewOf(*player), chaos.ViewOf(*all.front())) << player->name;
    if (testing::Test::HasFailure()) return;
  }
}

}  // namespace

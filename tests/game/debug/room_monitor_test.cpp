#include "engine/network/relay_client.h"
#include "engine/object/world.h"
#include "game/debug/lobby_manager.h"
#include "tests/support/peers.h"
#include "tests/support/seen_value.h"

class RoomMonitor : public testing::Test {
 protected:
  void Host(const char* version, const std::string& name, const RoomOptions& options = {}) {
    auto& client = peers.Add().Part<RelayClient>();
    client.Connect(version);
    ASSERT_TRUE(peers.Until([&] { return client.IsReady(); }));
    client.Create(name, options);
  }
  std::string Rows() const {
    std::string rows;
    for (auto& room : monitor.Rooms) {
      const SeenValue<std::string> name(room->TextName), level(room->TextLevel), players(room->TextPlayers),
          head(room->TextHead);
      rows += name.value + " " + level.value + " " + players.value + " " + head.value + "\n";
    }
    return rows;
  }

  Peers peers;
  App& app = peers.Add({.scene = "room-monitor", .unattended = true});
  App::Scope scope{app};
  LobbyManager& monitor = (peers.Pass(0.1), *app.Objects().FindFirst<LobbyManager>());
};

TEST_F(RoomMonitor, ShowsRoomsOfOneVersionButNoKeys) {
  const RoomOptions castle{.mostPlayers = 8, .properties = Table{{"map", "castle.83"}}, .listedKeys = {"map"}};
  Host("v5044", "17.5-moon.83", {.listedKeys = {"map"}});
  Host("v5044", "18.5-castle.83", castle);
  Host("v5044", "IN_19-castle.83", castle);
  Host("v5044", "pm-QX4GHT");
  Host("v5044", "lonely");
  Host("v5021", "20-desert.83", {.listedKeys = {"map"}});
  peers.Pass(2);
  SeenValue<std::string> statistics(monitor.TextRegionStats);
  EXPECT_EQ(Rows(),
            "castle.83 castle 1/8 18.5\ncastle.83 castle 1/8 IN_19\nlonely lonely 1/0 lonely\n"
            "17.5-moon.83 moon 1/0 17.5\npm- pm 1/0 pm\n");
  EXPECT_EQ(statistics.value,
            "Active Rooms\ncastle   2 rooms\nlonely   1 rooms\nmoon   1 rooms\npm   1 rooms\n\nRooms 5\nPlayers 5");

  monitor.OnServerIDEdited("5021");
  monitor.OnReconnectPressed();
  peers.Pass(4);
  EXPECT_EQ(Rows(), "20-desert.83 desert 1/0 20\n");
  peers.LineOf(app).Cut();
  Host("v5021", "21-desert.83", {.listedKeys = {"map"}});
  peers.Pass(4);
  EXPECT_EQ(monitor.Rooms.Count(), 2);
}

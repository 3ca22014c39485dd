// The remote configuration, from a web server on this machine.
#include "game/profile/remote_config.h"

#include <filesystem>

#include "engine/device/http.h"
#include "engine/render/texture.h"
#include "game/profile/player_persistent_state.h"
#include "tests/support/app_test.h"
#include "tests/support/web_server.h"

namespace {

constexpr int Day = 86400;
constexpr const char* ConfigFile = "/php/external/zembrathorn_android_config.json";

struct WithServer {
  WebServer server;
};

class RemoteConfigTest : protected WithServer, public AppTest {
 protected:
  RemoteConfigTest()
      : AppTest({{"Libraries/service-settings.json",
                  R"({ "type": "ServiceSettings", "remoteConfigHost": ")" + server.Address() + "\" }"}},
                {.utc = 20000.0 * Day + Day - 60}) {}

  void Publish(const std::string& text) { server.SetPage(ConfigFile, "200 OK\r\n\r\n" + text); }
  size_t Asked() { return server.Asked().size(); }
  // Answers come in real time.
  bool Until(const std::function<bool()>& condition) {
    for (int i = 0; i < 6000 && !condition(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
      app.Step(0);
    }
    return condition();
  }

  PlayerPersistentState& state = PlayerPersistentState::Load();
};

}  // namespace

TEST_F(RemoteConfigTest, AppliesValidSettings) {
  Picture picture{2, 1, std::vector<uint8_t>(8, 255)};
  const std::string file =
      (std::filesystem::temp_directory_path() / ("preview." + std::to_string(getpid()) + ".png")).string();
  ASSERT_TRUE(picture.SavePng(file));
  std::ifstream saved(file, std::ios::binary);
  server.SetPage("/preview.png", "200 OK\r\n\r\n" + std::string(std::istreambuf_iterator<char>(saved), {}));
  Publish(R"({ "interstitialTime": "45", "MaxLeaderBoardAllowScore": 7, "RoomTimeOut": "12.5",
               "RecommededVersion": "99.0", "PreviewImageUrl": ")" +
          server.Address() + R"(/preview.png", "BannedVersions": ["0.1", 2],
               "RoomPlayerNumber": { "castle": "6", "jungle": "300", "moon": 4 }, "more": 1 })");
  RemoteConfig::FetchRemoteConfig();
  RemoteConfig::FetchRemoteConfig();  // ignored: a request is running
  ASSERT_TRUE(Until([] { return RemoteConfig::NeedToShowRecommendedVersionUpgrade(); }));
  EXPECT_EQ(RemoteConfig::PreviewImage()->Width(), 2);
  EXPECT_EQ(state.interstitialCoolDownTime, 45);
  EXPECT_EQ(state.maxLeaderboardAllowScore, 2000);  // ignored: not a text
  EXPECT_EQ(state.secondsUntilRoomExpires, 12.5f);
  EXPECT_EQ(state.bannedVersions, (std::vector<std::string>{"0.1", "2"}));
  ASSERT_EQ(state.roomConfigs.size(), 1u);
  EXPECT_EQ(state.GetRoomConfigEntry("Castle")->playerCount, 6);
  EXPECT_EQ(Asked(), 2u);
  EXPECT_EQ(server.Asked()[0], ConfigFile + std::string("?t=") + std::to_string(20001 * Day - 60));
}

TEST_F(RemoteConfigTest, IsFetchedOnceADayAndRetriedLater) {
  state.lastRemoteConfigFetchTime = 20000 * Day + 1;
  EXPECT_FALSE(RemoteConfig::NeedFetchRemoteConfig());
  app.Step(60);
  EXPECT_TRUE(RemoteConfig::NeedFetchRemoteConfig());

  Publish("<html>Please log in</html>");
  RemoteConfig::FetchRemoteConfig();
  ASSERT_TRUE(Until([] { return RemoteConfig::NeedFetchRemoteConfig(); }));
  Publish(R"({ "interstitialTime": "45" })");
  app.Step(1800);
  RemoteConfig::CheckRemoteConfig();
  EXPECT_TRUE(RemoteConfig::NeedFetchRemoteConfig());
  app.Step(1);
  RemoteConfig::CheckRemoteConfig();
  ASSERT_TRUE(Until([&] { return state.interstitialCoolDownTime == 45; }));
  app.Step(Day);
  EXPECT_FALSE(RemoteConfig::NeedFetchRemoteConfig());  // already fetched in this run
}

TEST_F(RemoteConfigTest, HttpRefusesFileAddresses) {
  std::string error;
  Referable owner;
  const auto ask = [&](const std::string& address) {
    error = "none yet";
    app.Part<Http>().Get(address, {&owner, [&](const Http::Answer& answer) { error = answer.error; }});
    EXPECT_TRUE(Until([&] { return error != "none yet"; }));
    return error;
  };
  server.SetPage("/page", "200 OK\r\n\r\nfine");
  server.SetPage("/away", "302 Found\r\nLocation: file:///etc/passwd\r\n\r\n");
  EXPECT_EQ(ask(server.Address() + "/page"), "");
  EXPECT_NE(ask(server.Address() + "/missing"), "");
  EXPECT_NE(ask(server.Address() + "/away"), "");
  EXPECT_NE(ask("file:///etc/passwd"), "");
}

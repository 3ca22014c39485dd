#include "game/profile/player_persistent_state.h"

#include <filesystem>

#include "engine/device/preferences.h"
#include "engine/object/app.h"

namespace {

class SavedState : public testing::Test {
 protected:
  ~SavedState() override { std::filesystem::remove_all(folder); }

  // Each run is a process of its own to the game.
  template <class F>
  void Run(F play) {
    App app({.preferences = folder});
    App::Scope scope(app);
    play(app);
  }

  std::string folder = testing::TempDir() + "/state." + std::to_string(getpid());
};

}  // namespace

TEST_F(SavedState, GoesOnWhereItWasSaved) {
  Run([](App& app) {
    PlayerPersistentState::Save();
    EXPECT_TRUE(app.log.Expect(Log::Level::Warning, "Not saving. File not loaded"));
    auto& state = PlayerPersistentState::Load();
    EXPECT_EQ(&PlayerPersistentState::Load(), &state);
    ASSERT_TRUE(state.GetOwnedVehicle("Chuck"));
    EXPECT_EQ(state.GetOwnedVehicle("chuck")->numberCollected, 1);
    state.ownedVehicles.push_back({"Ärger \"ü\" 车", 3, 255});
    state.completeTutorial = true;
    PlayerPersistentState::Save();
    state.completeTutorial = false;  // not saved
  });
  Run([](App& app) {
    auto& state = PlayerPersistentState::Load();
    EXPECT_TRUE(state.completeTutorial);
    ASSERT_EQ(state.ownedVehicles.size(), 2u);
    EXPECT_EQ(state.ownedVehicles[1].name, "Ärger \"ü\" 车");
    EXPECT_EQ(state.ownedVehicles[1].skin, 255);
    EXPECT_EQ(app.Part<Preferences>().GetInt("PLAYER_STATE_VERSION"), 83);
  });
}

TEST_F(SavedState, ReadsWhatItCanOfOtherTexts) {
  struct {
    const char* text;
    bool isKnown;
    size_t vehicles;
  } cases[] = {{R"({"coins": 5, "completeTutorial": true})", true, 1},
               {R"({"completeTutorial": true, "ownedVehicles": "?"})", true, 1},
               {R"({"completeTutorial": true, "ownedVehicles": [{"name": "van"}, {"name": "bus"}]})", true, 2},
               {"", false, 1},
               {R"({"completeTutorial": true)", false, 1}};
  for (auto& [text, isKnown, vehicles] : cases) {
    Run([&](App& app) {
      app.Part<Preferences>().SetText("PLAYER_STATE", text);
      app.Part<Preferences>().SetInt("PLAYER_STATE_VERSION", 82);
      EXPECT_EQ(PlayerPersistentState::Load().completeTutorial, isKnown) << text;
      EXPECT_EQ(PlayerPersistentState::Load().ownedVehicles.size(), vehicles) << text;
    });
  }
}

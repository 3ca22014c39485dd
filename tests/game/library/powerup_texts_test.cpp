// Texts of power-ups, and the modifiers that the player can choose.
#include "game/library/powerup_texts.h"
#include "engine/object/record_text.h"
#include "game/library/power_up_library.h"
#include "game/profile/player_persistent_state.h"
#include "tests/support/app_test.h"

namespace {

// A kind of power-up with four levels, and their modifiers.
class Choices : public AppTest {
 protected:
  Choices()
      : AppTest({{"Libraries/powerup-library.json", R"({ "type": "PowerUpLibrary", "_leveledPowerUps": ["gadget"] })"},
                 {"gadget.json", R"({ "type": "LeveledPowerup", "_powerupType": "Turret", "_powerupDefinitions": [
                     { "allAvailableModifications": ["a"] }, { "allAvailableModifications": ["a", "b", "c"] },
                     { "allAvailableModifications": ["a", "b", "c"] },
                     { "allAvailableModifications": ["a", "b", "c", "d", "e"] } ] })"},
                 {"Libraries/prestige-orm.json", R"({ "type": "PrestigeMap", "_levels": [
                     { "points": 1, "powerups": ["1"] }, { "points": 2, "powerups": ["1"] },
                     { "points": 3, "powerups": ["1"] }, { "points": 4, "powerups": ["1"] }, { "points": 5 }] })"}}) {}

  // A player with that level of the power-up.
  PlayerPersistentState Player(int level, const std::vector<int>& chosen) {
    PlayerPersistentState state;
    EXPECT_TRUE(FromText(R"({"prestigePoints":)" + std::to_string(level) + "}", state));
    state.powerupCustomisationEntires = {{PowerupType::Turret, chosen}};
    return state;
  }
};

}  // namespace

TEST_F(Choices, KeepToWhatIsUnlocked) {
  struct Case {
    int level;
    std::vector<int> chosen, adapted;
  };
  const Case cases[] = {{0, {0}, {}},        {1, {}, {0}},           {2, {}, {0, 1}},           {4, {}, {0, 1, 2}},
                        {1, {2, 0, 1}, {0}}, {3, {1, 2}, {1, 2, 0}}, {4, {3, 0, 2}, {3, 0, 2}}, {3, {9}, {0, 1, 2}}};
  for (auto& [level, chosen, adapted] : cases) {
    PlayerPersistentState state = Player(level, chosen);
    PowerUpLibrary::AutoPopupPowerupCustomisation(state);
    EXPECT_EQ(state.powerupCustomisationEntires[0].configurationIndex, adapted) << "level " << level;
  }
}

TEST_F(Choices, AreListedWithTheirIds) {
  PlayerPersistentState state = Player(4, {0, 2, 3});
  const auto chosen = PowerUpLibrary::GetAvailableModifications(state, PowerupType::Turret);
  ASSERT_EQ(chosen.size(), 3);
  EXPECT_EQ(chosen[1].ID, "c");
  const auto candidates = PowerUpLibrary::GetCandidateModifications(state, PowerupType::Turret);
  ASSERT_EQ(candidates.size(), 1);
  EXPECT_EQ(candidates[0].ID, "b");
  EXPECT_EQ(candidates[0].index, 1);

  PowerupCustomisationEntry& entry = *state.GetPowerupCustomisationEntry(PowerupType::Turret);
  entry.ReplaceConfiguration(2, 1);
  entry.ReplaceConfiguration(0, 3);  // ignored: it is chosen already
  EXPECT_EQ(entry.configurationIndex, (std::vector<int>{0, 1, 3}));
}

TEST(PowerupTexts, DescribeEachLevel) {
  App app;
  EXPECT_EQ(PowerUpStringUtils::GetUnlocalisedKey(PowerupType::TurretGroup), "powerup_type_turret_group");
  EXPECT_EQ(PowerUpStringUtils::GetName(PowerupType::HomingMissileMultiTargets), "Homing Missiles");
  EXPECT_EQ(PowerUpDescriptions::GetPowerUpDescription(PowerupType::Turret, 1),
            PowerUpStringUtils::GetDescription(PowerupType::Turret));
  EXPECT_EQ(PowerUpDescriptions::GetPowerUpModifiers(PowerupType::Turret, 1).size(), 2);
}

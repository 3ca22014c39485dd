#include "game/library/prestige_map.h"

#include "tests/support/content_folder.h"

TEST(PrestigeMapTest, FindsLevelsAndTheirPrizes) {
  const std::string rows = R"([{ "points": 0, "powerups": ["1", "3"] }, { "points": 100, "powerups": ["3"], "skin": 4 },
                               { "points": 250, "car": "van" }, { "points": 450, "powerups": ["3"] }])";
  struct {
    int cap, points, level;
    bool onBorder;
  } const cases[] = {{34, -1, 0, false},  {34, 0, 1, true},   {34, 99, 1, false},   {34, 100, 2, true},
                     {34, 449, 3, false}, {34, 450, 4, true}, {34, 9999, 4, false}, {2, 0, 1, true},
                     {2, 250, 2, false},  {2, 9999, 2, false}};
  for (auto& [cap, points, level, onBorder] : cases) {
    const ContentFolder content(
        {{"Libraries/prestige-orm.json", R"({ "type": "PrestigeMap", "_prestigeLevelCap": )" + std::to_string(cap) +
                                             R"(, "_levels": )" + rows + "}"}});
    App app(content.Options());
    EXPECT_EQ(PrestigeMap::GetLevel(points), level) << points;
    EXPECT_EQ(PrestigeMap::OnPrestigeBorder(points), onBorder) << points;
    EXPECT_EQ(PrestigeMap::GetPowerupLevel(0, "3"), 0);
    EXPECT_EQ(PrestigeMap::GetPowerupLevel(2, "3"), 2);
    EXPECT_EQ(PrestigeMap::GetPowerupLevel(9, "3"), 3);
    EXPECT_EQ(PrestigeMap::GetCars(2), std::vector<std::string>{});
    EXPECT_EQ(PrestigeMap::GetCars(3), std::vector<std::string>{"van"});
    EXPECT_EQ(PrestigeMap::GetSkins(2), std::vector<int>{4});
    EXPECT_EQ(PrestigeMap::NextPrestigeLevel(1), 2);
    EXPECT_EQ(PrestigeMap::NextPrestigeLevel(3), 3);
  }
}

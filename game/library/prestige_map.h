// Prestige levels and their rewards: the library "Libraries/prestige-orm". Row i holds the points at which level i
// ends.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/core/script_library.h"

class Description;

class PrestigeMap : public ScriptLibrary<PrestigeMap> {
 public:
  static constexpr const char* LibraryName = "Libraries/prestige-orm";
  static void Describe(Description& d);

  struct Definition {
    static void Describe(Description& d);
    std::vector<std::string> powerups;  // kinds that gain a level, as decimal numbers
    int gems = 0;
    int skin = -1;    // -1: none
    std::string car;  // empty: none
    int points = 0;
  };

  const std::vector<Definition>& Levels() const { return _levels; }
  int PrestigeLevelCap() const { return _prestigeLevelCap; }
  int GetPowerupLevelInternal(int prestigeLevel, std::string_view id) const;

  static const std::vector<Definition>& PrestigeLevels() { return Instance()->_levels; }
  static int MaxPrestigeLevel();
  static int GetLevel(int points);
  static bool OnPrestigeBorder(int points);
  // Returns 0 if it is not unlocked yet.
  static int GetPowerupLevel(int prestigeLevel, std::string_view id) {
    return Instance()->GetPowerupLevelInternal(prestigeLevel, id);
  }
  static std::vector<std::string> GetCars(int prestigeLevel);  // of the rows below that level
  static std::vector<int> GetSkins(int prestigeLevel);
  static const Definition& GetCurrentDef(int points);
  static int NextPrestigeLevel(int level);
  // Raises the points to what the given level needs, since thresholds may have changed after the player reached it.
  // Level 0 comes from profiles that did not store levels: then the former thresholds give the level.
  static int PointsKeeping(int level, int points);

 private:
  std::string _sheetID;
  std::vector<Definition> _levels;
  std::vector<int> _formerPoints;
  int _prestigeLevelCap = 34;
};

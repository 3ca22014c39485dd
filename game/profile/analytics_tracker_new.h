// What the game reports about how it is played.
#pragma once

#include <string>

#include "engine/object/app.h"
#include "game/vehicles/rarity_definitions.h"

class AnalyticsTrackerNew {
 public:
  static AnalyticsTrackerNew& Instance() {
    static PerApp<AnalyticsTrackerNew> instance;
    return *instance;
  }
  static inline PerApp<bool> firstSession;
  static void BeginFirstSession() { firstSession = true; }  // this run made a new player state

  void AddGachaTutorial(const std::string&) {}  // the vehicle
  void AddGachaFirst(const std::string&) {}
  void AddGachaTracking(CarRarity, CarRarity, RarityDefinitions::GachaWinRateType, const std::string&) {}
  void AddPrestigeSkinUnlock(const std::string&) {}
  void AddHiddenCarUnlock(const std::string&) {}
  void AddMissionsUnlocked() {}
  void AddMissionsNew() {}
  void AddMissionsComplete(int) {}  // so many today
};

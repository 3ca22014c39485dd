// Queue of reached levels that still have to be shown, with their prizes.
#pragma once

#include <deque>
#include <optional>

#include "engine/object/event.h"
#include "game/garage/prestige/level_prizes.h"
#include "game/library/prestige_map.h"

class VehicleLibrary;

class PrestigeLevelUpQueue : public Referable {
 public:
  // Ignores levels that don't exist, are queued already or have no prizes.
  void Enqueue(int levelNumber, int currentlyOwnedGems, const VehicleLibrary& vehicles);
  std::optional<LevelPrizes> Dequeue();  // empty if there is none
  const LevelPrizes* Peek() const { return _levels.empty() ? nullptr : &_levels.front(); }
  int Count() const { return static_cast<int>(_levels.size()); }
  void Clear() { _levels.clear(); }

  Event<const LevelPrizes&> OnPrizesEarnt;  // with each level that is accepted

 private:
  static bool UpdateGems(LevelPrizes& level, const PrestigeMap::Definition& prestigeInfo);
  static bool UpdatePowerups(LevelPrizes& level, const PrestigeMap::Definition& prestigeInfo);
  static bool UpdateSkins(LevelPrizes& level, const PrestigeMap::Definition& prestigeInfo);
  static bool UpdateVehicle(LevelPrizes& level, const PrestigeMap::Definition& prestigeInfo,
                            const VehicleLibrary& vehicles);

  std::deque<LevelPrizes> _levels;
};

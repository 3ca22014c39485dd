#include "game/garage/prestige/prestige_level_up_queue.h"

#include <algorithm>
#include <charconv>

#include "engine/object/app.h"
#include "game/library/power_up_library.h"
#include "game/library/vehicle_library.h"

std::string LevelPrizes::ToString() const {
  std::string text = "Level: " + std::to_string(level);
  if (numGems > 0) {
    text += "\nGems: " + std::to_string(numGems) + "\nGems Owned: " + std::to_string(currentlyOwnedGems);
  }
  if (powerup) text += "\nPowerup[" + std::to_string(powerupLevel) + "]: " + powerup->Name();
  if (skin && skin->SkinTexture()) text += "\nSkin: " + skin->SkinTexture()->Name();
  if (vehicle) text += "\nVehicle: " + vehicle->name;
  return text;
}

void PrestigeLevelUpQueue::Enqueue(int levelNumber, int currentlyOwnedGems, const VehicleLibrary& vehicles) {
  Log& log = App::Current().log;
  const auto& rows = PrestigeMap::PrestigeLevels();
  if (levelNumber < 1 || levelNumber >= static_cast<int>(rows.size())) {
    return log.Warning("Invalid level [" + std::to_string(levelNumber) + "]");
  }
  const std::string name = "Level " + std::to_string(levelNumber);
  const auto isSame = [levelNumber](const LevelPrizes& waiting) { return waiting.level == levelNumber; };
  if (std::any_of(_levels.begin(), _levels.end(), isSame)) return log.Info(name + " already queued");

  LevelPrizes level{.level = levelNumber, .currentlyOwnedGems = currentlyOwnedGems};
  const PrestigeMap::Definition& row = rows[levelNumber];
  const bool brings[] = {UpdateGems(level, row), UpdatePowerups(level, row), UpdateSkins(level, row),
                         UpdateVehicle(level, row, vehicles)};
  if (std::none_of(std::begin(brings), std::end(brings), [](bool kind) { return kind; })) {
    return log.Warning(name + " contains no prizes");
  }
  log.Info(level.ToString());
  _levels.push_back(level);
  OnPrizesEarnt(level);
}

std::optional<LevelPrizes> PrestigeLevelUpQueue::Dequeue() {
  if (_levels.empty()) return {};
  std::optional<LevelPrizes> oldest = std::move(_levels.front());
  _levels.pop_front();
  return oldest;
}

bool PrestigeLevelUpQueue::UpdateGems(LevelPrizes& level, const PrestigeMap::Definition& prestigeInfo) {
  level.numGems = std::max(0, prestigeInfo.gems);
  return level.numGems > 0;
}

// Finds the first power-up of the level that can be shown. A level shows one at most.
bool PrestigeLevelUpQueue::UpdatePowerups(LevelPrizes& level, const PrestigeMap::Definition& prestigeInfo) {
  for (const std::string& id : prestigeInfo.powerups) {
    int number = -1;
    std::from_chars(id.data(), id.data() + id.size(), number);
    auto type = static_cast<PowerupType>(number);
    if (PowerUpLibrary::IsTurret(type)) type = PowerupType::Turret;
    LeveledPowerup* powerup = PowerUpLibrary::FindPowerUpByType(type);
    if (!powerup || powerup->PerkUnlock()) continue;
    const int reached = PrestigeMap::GetPowerupLevel(level.level, id);
    if (!powerup->GetDefinition(reached)) {
      App::Current().log.Warning("no definition for power up level " + std::to_string(reached));
      continue;
    }
    level.powerup = powerup;
    level.powerupLevel = reached;
    return true;
  }
  return false;
}

bool PrestigeLevelUpQueue::UpdateSkins(LevelPrizes& level, const PrestigeMap::Definition& prestigeInfo) {
  if (prestigeInfo.skin != -1) level.skin = &SkinLibrary::FindByID(prestigeInfo.skin);
  return level.skin;
}

bool PrestigeLevelUpQueue::UpdateVehicle(LevelPrizes& level, const PrestigeMap::Definition& prestigeInfo,
                                         const VehicleLibrary& vehicles) {
  if (!prestigeInfo.car.empty()) level.vehicle = vehicles.GetByName(prestigeInfo.car);
  if (level.vehicle) level.vehicleName = level.vehicle->name;
  return level.vehicle;
}

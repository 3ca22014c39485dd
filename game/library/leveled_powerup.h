// One kind of power-up with all its levels: a data asset. Each level has its own template, and so its own figures and
// looks.
#pragma once

#include <string>
#include <vector>

#include "engine/content/template.h"
#include "engine/ui/sprite.h"
#include "game/core/powerup_type.h"

class Description;

class LeveledPowerup : public Asset {
 public:
  static void Describe(Description& d);

  struct PowerupDefinition {
    static void Describe(Description& d);
    Ref<Template> powerUp;
    Ref<Template> canned;  // shown in menus; null: the power-up itself
    // Ids of the modifiers that it offers: those of the template, in their order.
    std::vector<std::string> allAvailableModifications;
  };

  const Ref<Sprite>& Icon() const { return _icon; }
  PowerupType PowerUpType() const { return _powerupType; }
  bool PerkUnlock() const { return _perkUnlock; }  // shown as such where levels are unlocked
  int MaxLevel() const { return static_cast<int>(_powerupDefinitions.size()); }
  const PowerupDefinition* GetDefinition(int level) const;  // from 0; null, with a warning, if there is no such level
  // Weight in the random draw of power-ups, for a car at that rank by score (from 1).
  int GetSpawnProbabilitiesMultiplier(int scorePosition) const;

 private:
  Ref<Sprite> _icon;
  PowerupType _powerupType = PowerupType::Boost;
  std::vector<PowerupDefinition> _powerupDefinitions;
  std::vector<int> _spawnProbabilitiesMultiplier;
  int _defaultProbabilitiesMultiplier = 1;
  bool _perkUnlock = false;
};

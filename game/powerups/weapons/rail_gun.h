// A beam, straight and level, that goes through everything: it hurts each vehicle once and brings its owner the crowns
// that it meets.
#pragma once

#include <vector>

#include "engine/math/vector.h"
#include "game/core/powerup_type.h"
#include "game/powerups/weapons/spawned_weapon_modifier.h"
#include "game/powerups/weapons/weapon_spawner.h"

class RailGunEffect final : public AbstractSpawnableWeapon {
 public:
  static void Describe(Description& d);

  float BeamWidth = 0.3f;  // radius

 protected:
  void Init(const Table& shot) override;

 private:
  Routine Run();
  void Sweep();
  void Hit(Collider& collider, Car* owner);
  bool IsFirstTouch(const Component& touched);
  void SpawnCoinRoofPopout(Car& owner);

  // Set in its template.
  int _damage = 100;
  float _beamDistance = 100;
  float _delay = 0.5f;  // seconds until it is there
  float _coinPopoutTime = 1;

  PowerupType _powerupType = PowerupType::None;
  std::vector<int> _touched;  // vehicles and crowns, by their ids
  int _crowns = 0;
};

// Beside a spawner: one beam, or one from each of the guides.
class RailGunBeamCount : public Component {
 public:
  static void Describe(Description& d);
  int beamLevel = 0;
  void EnableVisualTell();  // shows the further barrels
  void OnCreate() override;

 private:
  std::vector<Ref<Transform>> GetSpawnGuide() const;

  std::vector<Ref<Transform>> _spawnGuides;
  std::vector<Ref<SceneObject>> _visualTells;
};

class RailGunBeamCountModifier final : public PowerupNumberModifier<RailGunBeamCount, int> {
 public:
  RailGunBeamCountModifier() : PowerupNumberModifier(&RailGunBeamCount::beamLevel, 1) {}

 protected:
  void OnApplyModification() override;
};

class RailGunEffectWidthModifier final : public WeaponNumberModifier<RailGunEffect, float> {
 public:
  RailGunEffectWidthModifier() : WeaponNumberModifier(&RailGunEffect::BeamWidth, 0.5f) {}
};

// Beside a spawner: wider beams look different.
class RailGunModelModelSelect : public Component {
 public:
  static void Describe(Description& d);
  void SelectNextModel();

 private:
  std::vector<ProjectileMap> _projectiles;
  int modelIndex = 0;  // 0: that of the spawner
};

class RailGunEffectWidthModifierProxy final : public SpawnedWeaponModifierProxy {
 protected:
  void OnApplyModification() override;
};

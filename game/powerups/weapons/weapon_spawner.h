// The power-up that shoots, launches or drops things: some volleys, one after the other, with one projectile from each
// of its guides. Components beside it may add to what other peers are told, and choose the guides.
#pragma once

#include "engine/object/event.h"
#include "game/powerups/base_powerup.h"
#include "game/powerups/powerup_stats_modifier.h"
#include "game/powerups/weapons/projectile_library.h"

class WeaponSpawner : public BasePowerup, public IArmed {
 public:
  static void Describe(Description& d);

  int Amount = 1;  // volleys
  ProjectileMap Projectile;
  Event<Table&, int> onWillSendTable;  // for each projectile: its table, the number of its volley from 0
  // In place of its own guides; set by a component beside it.
  std::function<std::vector<Ref<Transform>>(int volley)> overwriteSpawnGuides;

  bool Fires(uint8_t projectileIndex) const override { return Projectile.Is(projectileIndex); }
  void OnWillDestroy(DamageContext context) override;

 protected:
  void Run() override;

 private:
  Routine Fire();
  void SpawnVolley(int volley);
  void Spawn(const Transform& guide, int volley);

  // Set in its template.
  Vector2 _kickBack;                                                    // of the car's body with each volley
  std::vector<Ref<Transform>> _spawnGuides;                             // none: from the middle of the car
  bool _sendForward = true, _sendVelocity = false, _sendIndex = false;  // what the weapon needs to know
  bool _persistent = false;                                             // the weapon stays in the arena
  float _rate = 0.5f;                                                   // seconds from one volley to the next
  float _initialDelay = 0;                                              // seconds of warning, for the player alone
  float _disableDelay = 0;                                              // seconds from the last volley's to the end
};

class WeaponSpawnerAmountModifier final : public PowerupNumberModifier<WeaponSpawner, int> {
 public:
  WeaponSpawnerAmountModifier() : PowerupNumberModifier(&WeaponSpawner::Amount, 1) {}
};

// Improves what is fired: tells all peers which modifier of the weapon applies.
class SpawnedWeaponModifierProxy : public PowerupStatsModifier {
 public:
  static void Describe(Description& d);

 protected:
  void OnApplyModification() override;

 private:
  void OnWillSendTable(Table& shot, int volley);

  int _modifierIndexOnSpawnedWeapon = 0;
};

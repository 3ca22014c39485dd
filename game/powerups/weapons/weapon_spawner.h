// Power-up that shoots, launches or drops projectiles: several volleys in turn, with one projectile from each guide.
// Other components on its object can add to the shot's table and choose the guides.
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
  Event<Table&, int> onWillSendTable;  // for each projectile: its table, and the index of its volley
  // Replaces its own guides; set by another component on its object.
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
  std::vector<Ref<Transform>> _spawnGuides;                             // empty: from the centre of the car
  bool _sendForward = true, _sendVelocity = false, _sendIndex = false;  // what the weapon needs in its table
  bool _persistent = false;                                             // the weapon stays in the arena
  float _rate = 0.5f;                                                   // seconds from one volley to the next
  float _initialDelay = 0;                                              // seconds of warning, only for the player
  float _disableDelay = 0;                                              // seconds added after the last volley
};

class WeaponSpawnerAmountModifier final : public PowerupNumberModifier<WeaponSpawner, int> {
 public:
  WeaponSpawnerAmountModifier() : PowerupNumberModifier(&WeaponSpawner::Amount, 1) {}
};

// Applies a modifier to the fired weapon, by sending its index to all peers.
class SpawnedWeaponModifierProxy : public PowerupStatsModifier {
 public:
  static void Describe(Description& d);

 protected:
  void OnApplyModification() override;

 private:
  void OnWillSendTable(Table& shot, int volley);

  int _modifierIndexOnSpawnedWeapon = 0;
};

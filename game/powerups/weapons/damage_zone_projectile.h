// Fire on the ground that burns cars that touch it, until its time is over or water puts it out.
#pragma once

#include "game/core/powerup_type.h"
#include "game/powerups/damage_trackers.h"
#include "game/powerups/weapons/abstract_persistent_weapon.h"

class DamageZoneProjectile final : public AbstractPersistentWeapon {
 public:
  static void Describe(Description& d);

  void OnFrame() override;
  void OnTriggerBegin(Collider& other) override;
  void OnTriggerEnd(Collider& other) override { _trackers.Leave(other); }

 protected:
  void Init(const Table& shot) override;
  void OnProjectileReturnToPool() override;

 private:
  void ShowDanger();
  void Land();
  Routine Neutralize(float seconds);

  // Set in its template.
  int _damage = 25;
  float _damageRatePerSecond = 0.25f;                    // seconds between two hits
  Ref<SceneObject> _indicatorDangerous, _indicatorSafe;  // for other players, and for its owner

  DamageTrackers _trackers;
  PowerupType _powerupType = PowerupType::None;
  bool _extinguished = false;
};

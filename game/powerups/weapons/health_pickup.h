// A pack that is thrown ahead, and heals the first car that drives into it.
#pragma once

#include "engine/math/vector.h"
#include "game/powerups/weapons/abstract_persistent_weapon.h"
#include "game/powerups/weapons/spawned_weapon_modifier.h"

class HealthPickup final : public AbstractPersistentWeapon {
 public:
  static void Describe(Description& d);

  int Health = 50;

  void OnTriggerBegin(Collider& other) override;

 protected:
  void Init(const Table& shot) override;
  void OnProjectileReturnToPool() override;

 private:
  // Returns false if there is no ground where it would land.
  bool FindTarget(const Table& shot);
  void TellBots();
  Routine Toss();

  float _tweenTime = 1;  // seconds of the toss

  Vector3 _target;
  Ref<Car> _myCar;  // that took it
  Ref<AILibrary> _bots;
};

class HealthPickupModifier final : public WeaponNumberModifier<HealthPickup, int> {
 public:
  HealthPickupModifier() : WeaponNumberModifier(&HealthPickup::Health, 20) {}
};

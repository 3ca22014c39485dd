// One shot that spreads into a fan of several, and the aiming aid that shows its width.
#pragma once

#include <vector>

#include "game/powerups/weapons/projectile_library.h"
#include "game/powerups/weapons/spawned_weapon_modifier.h"
#include "game/powerups/weapons/weapon_spawner.h"

class MultiBullet : public AbstractSpawnableWeapon {
 public:
  static void Describe(Description& d);

  int Count = 3;
  float BaseScale = 1;                                                             // of each shot, and of the fan
  float Angle() const { return BaseScale * static_cast<float>(Count * 10 - 10); }  // half its width, in degrees

 protected:
  void Init(const Table& shot) override;

 private:
  ProjectileMap _projectile;
};

class MultiBulletAmountModifier final : public WeaponNumberModifier<MultiBullet, int> {
 public:
  MultiBulletAmountModifier() : WeaponNumberModifier(&MultiBullet::Count, 1) {}
};
class MultiBulletSizeModifier final : public WeaponNumberModifier<MultiBullet, float> {
 public:
  MultiBulletSizeModifier() : WeaponNumberModifier(&MultiBullet::BaseScale, 0.2f) {}
};

class MultiBulletAim : public Component {
 public:
  static void Describe(Description& d);

  void ResetAimIndicator();  // shows one arrow for each shot, in its direction
  void AddShots(int shots);

  void OnCreate() override { ResetAimIndicator(); }

 private:
  std::vector<Ref<Transform>> _aimIndicator;
  int _amount = 2;
};

// Adds a shot to the aiming aid and to the fan.
class MultiBulletAmountModifierProxy final : public SpawnedWeaponModifierProxy {
 protected:
  void OnApplyModification() override;
};

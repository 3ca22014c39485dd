// A shot that drops from the muzzle to its cruising height, follows the ground and ends where that rises steeply. Walls
// don't stop it: it is low, and what is high begins with a rise.
#pragma once

#include "engine/content/layers.h"
#include "engine/math/curve.h"
#include "engine/math/vector.h"
#include "game/core/powerup_type.h"
#include "game/effects/particle_map.h"
#include "game/powerups/weapons/spawned_weapon_modifier.h"

class RigidBody;

class Bullet : public AbstractSpawnableWeapon {
 public:
  static void Describe(Description& d);

  int BulletDamage = 35;
  float BaseScale = 1;

  void OnCreate() override;
  void OnStep() override;
  void OnTriggerBegin(Collider& other) override;

 protected:
  void Init(const Table& shot) override;
  void OnProjectileReturnToPool() override;

 private:
  Routine EndInTime();
  bool FollowGround(const Vector3& position);

  // Set in its template.
  float _shotSpeed = 20;             // metres per second
  float _life = 5;                   // seconds
  Curve _bounceCurve;                // over its time: 1 as high over the ground as where it began, 0 cruising height
  float _bounceTime = 1;             // seconds that the curve spans
  float _maxClimbAngle = 20;         // of the ground, in degrees
  float _bulletHeightOffset = 0.8f;  // cruising height
  ParticleMap _muzzleParticle;       // played where it begins, along its way
  ParticleMap _bulletDestroyParticle;

  Ref<RigidBody> _rigidBody;
  float _time = 0;           // seconds of flight
  float _floorDistance = 0;  // below the place where it began
  float _lastHeight = 0;
  Vector3 _ground;    // below it
  Vector3 _velocity;  // of the vehicle that fired, which fades
  PowerupType _powerupType = PowerupType::None;
};

class BulletDamageModifier final : public WeaponNumberModifier<Bullet, int> {
 public:
  BulletDamageModifier() : WeaponNumberModifier(&Bullet::BulletDamage, 10) {}
};
class BulletSizeModifier final : public WeaponNumberModifier<Bullet, float> {
 public:
  BulletSizeModifier() : WeaponNumberModifier(&Bullet::BaseScale, 0.5f) {}
};

// One that flies straight on, over and through everything but vehicles, in the direction in which its vehicle drove.
class StraightProjectile : public AbstractSpawnableWeapon {
 public:
  static void Describe(Description& d);
  void OnStep() override;
  void OnTriggerBegin(Collider& other) override;

 protected:
  void Init(const Table& shot) override;

 private:
  Routine EndInTime();

  int _bulletDamage = 35;
  float _shotSpeed = 2;  // metres per second, beyond that of the vehicle
  Vector3 _velocity;
  PowerupType _powerupType = PowerupType::None;
};

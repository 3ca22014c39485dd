// A shot that sinks from the muzzle to its cruising height, follows the ground, and ends where the ground rises
// steeply. Needs no collisions with walls: each one is a steep rise of the ground.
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
  Curve _bounceCurve;                // height over time: 1 as at the start, 0 cruising height
  float _bounceTime = 1;             // seconds that the curve covers
  float _maxClimbAngle = 20;         // of the ground, in degrees
  float _bulletHeightOffset = 0.8f;  // cruising height
  ParticleMap _muzzleParticle;       // at the start, in the direction of flight
  ParticleMap _bulletDestroyParticle;

  Ref<RigidBody> _rigidBody;
  float _time = 0;           // seconds of flight
  float _floorDistance = 0;  // ground below the start, in metres
  float _lastHeight = 0;
  Vector3 _ground;    // point below it
  Vector3 _velocity;  // of the vehicle that fired; fades out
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

// A projectile that flies straight on in the direction in which its vehicle drove, through everything but vehicles.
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
  float _shotSpeed = 2;  // metres per second, on top of the vehicle's speed
  Vector3 _velocity;
  PowerupType _powerupType = PowerupType::None;
};

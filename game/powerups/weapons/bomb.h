// Flies in a high arc to its target position, where it explodes and hurts all cars around.
#pragma once

#include "engine/math/curve.h"
#include "engine/object/transform.h"
#include "game/core/powerup_type.h"
#include "game/effects/particle_map.h"
#include "game/powerups/weapons/spawned_weapon_modifier.h"

class Bomb : public AbstractSpawnableWeapon {
 public:
  static void Describe(Description& d);

  int BulletDamage = 35;
  float CollisionSize() const { return _collisionSize; }  // radius, in metres
  void SetCollisionSize(float size);                      // also scales the mark on the ground

 protected:
  void Init(const Table& shot) override;

 private:
  void Explode();

  // Set in its template.
  Curve _animation;       // height over time; 1 is the top
  float _bounceTime = 1;  // seconds of flight
  float _collisionSize = 10;
  Ref<Transform> _translateRoot, _ball;  // moves over the ground, and its child that rises
  Ref<Transform> _indicator;             // marks where it will explode
  ParticleMap _bombDestroyParticle;

  PowerupType _powerupType = PowerupType::None;
};

class BombDamageModifier final : public WeaponNumberModifier<Bomb, int> {
 public:
  BombDamageModifier() : WeaponNumberModifier(&Bomb::BulletDamage, 10) {}
};

class BombRadiusModifier final : public SpawnedWeaponModifier {
 public:
  static void Describe(Description& d) { FIELDS(d, BombRadiusModifier, _radiusOffset); }
  void OnApplyModificationToWeapon(AbstractSpawnableWeapon& weapon) override;

 private:
  float _radiusOffset = 2;
};

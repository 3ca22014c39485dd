// A puddle of oil that makes the first vehicle skid that drives into it.
#pragma once

#include "game/effects/particle_map.h"
#include "game/powerups/weapons/abstract_persistent_weapon.h"

class OilSpill final : public AbstractPersistentWeapon {
 public:
  static void Describe(Description& d);
  void OnTriggerBegin(Collider& other) override;

 protected:
  void Init(const Table& shot) override;
  void OnProjectileReturnToPool() override;

 private:
  bool IsReady() const { return Age() >= _readyTime; }  // from then on its owner skids too
  void SpawnParticle();

  ParticleMap _splash;
};

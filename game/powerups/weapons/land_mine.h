// Mines that drop to the ground side by side, and explode when a car drives over them or their time is over.
#pragma once

#include "engine/math/curve.h"
#include "engine/math/vector.h"
#include "engine/object/event.h"
#include "game/powerups/weapons/abstract_persistent_weapon.h"
#include "game/powerups/weapons/spawned_weapon_modifier.h"

class LandMine : public AbstractPersistentWeapon {
 public:
  static void Describe(Description& d);

  void UseCamouflageModel() { _useCamouflageModel = true; }  // call before Begin

  void OnTriggerBegin(Collider& other) override;

 protected:
  void Init(const Table& shot) override;
  void OnProjectileReturnToPool() override;

  int _damage = 50;

 private:
  Routine Drop();
  void Land();
  void Explode();

  // Set in its template.
  float _damageRadius = 1;
  Curve _mineDrop;            // height above the straight line to its place, by the fraction of the time
  float _offsetDistance = 3;  // metres to the side, for the second and third of a volley
  bool _ignoreOwner = false;  // its owner cannot set it off and is not hurt
  Ref<SceneObject> _rawModel, _camouflageModel;

  bool _ready = false;
  Vector3 _endPoint;
  bool _useCamouflageModel = false;
};

// Looks harmless only to the player who laid it.
class HiddenLandMine final : public LandMine {
 public:
  static void Describe(Description& d);
  void OnFrame() override;

 protected:
  void Init(const Table& shot) override;

 private:
  WiredEvent<> _onChangeToSafe, _onChangeToDanger;
  bool _ownedByCurrentPlayer = false;
};

// Left behind when spikes are cancelled: bursts tyres.
class GroundSpike final : public LandMine {
 protected:
  void Init(const Table& shot) override;
  void OnProjectileReturnToPool() override;
};

class LandMineModelModifier final : public SpawnedWeaponModifier {
 public:
  void OnApplyModificationToWeapon(AbstractSpawnableWeapon& weapon) override;
};

// Weapons that lie in the arena until somebody runs into them: oil, mines, fire, health packs. There is one for the
// whole room, made and destroyed by the master, so it begins and ends for all alike, and outlives who laid it.
#pragma once

#include "engine/network/network_view.h"
#include "game/powerups/weapons/abstract_spawnable_weapon.h"

class AILibrary;

class AbstractPersistentWeapon : public AbstractSpawnableWeapon, public NetworkInstantiated {
 public:
  static void Describe(Description& d);

  void DestroyOnAll();  // it was used up; here it touches nobody from now on
  void RPCDestroyOnAll();

  void OnNetworkInstantiate(const NetworkMessageInfo& info) override;
  void OnFrame() override;
  void OnDestroy() override { ReturnToPool(); }

 protected:
  void Init(const Table& shot) override;
  void OnProjectileReturnToPool() override;
  // On the ground that is found straight below, along its slope. False when there is none: then it stays upright there.
  bool LieDown(const Vector3& from, float reach);
  void MakeHazard();                // bots drive around it
  void SelfDestroy(float seconds);  // from now on
  float Age() const;                // seconds since it was laid, for peers that learn of it late
  float TimeLeft = 0;               // seconds that it was given; 0: none were

 private:
  void DestroyNetworkObject();  // on the master alone

  double _endTime = -1;  // game time; below 0: it does not end by itself
  Ref<AILibrary> _bots;  // those that know of it as a hazard
};

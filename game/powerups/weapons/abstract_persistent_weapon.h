// Weapons that lie in the arena until a car runs into them: oil, mines, fire, health packs. Each is one object of the
// room, created and destroyed by the master client, so it starts and ends for all players alike, and remains after its
// owner's death.
#pragma once

#include "engine/network/network_view.h"
#include "game/powerups/weapons/abstract_spawnable_weapon.h"

class AILibrary;

class AbstractPersistentWeapon : public AbstractSpawnableWeapon, public NetworkInstantiated {
 public:
  static void Describe(Description& d);

  void DestroyOnAll();  // call when it is used up; disables it here at once
  void RPCDestroyOnAll();

  void OnNetworkInstantiate(const NetworkMessageInfo& info) override;
  void OnFrame() override;
  void OnDestroy() override { ReturnToPool(); }

 protected:
  void Init(const Table& shot) override;
  void OnProjectileReturnToPool() override;
  // Places it on the ground straight below, along the slope. Returns false if there is none; it then stays upright
  // where it is.
  bool LieDown(const Vector3& from, float reach);
  void MakeHazard();                // bots avoid it
  void SelfDestroy(float seconds);  // counted from now
  float Age() const;                // seconds since it was laid, so that late peers catch up
  float TimeLeft = 0;               // set by the shot, in seconds; 0: not set

 private:
  void DestroyNetworkObject();  // does nothing except on the master client

  // Game time; negative: never.
  double _endTime = -1;
  double _askedAt = -1;  // when this peer last asked the master client to destroy it
  Ref<AILibrary> _bots;  // that know it as a hazard
};

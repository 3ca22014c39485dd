// Barrels that explode at a touch, hurt and throw cars nearby, and come back some time later. Each peer triggers them
// with the cars that it controls.
#pragma once

#include "engine/object/component.h"
#include "game/effects/particle_map.h"

class AILibrary;
class Description;
class GameManager;

class ExplosiveBarrelBase : public Component {
 public:
  static void Describe(Description& d);
  virtual void Init(int index, GameManager& gameManager);

  void DestroyBarrel(bool synchronise);  // synchronise: it exploded before this peer joined, so without effects

  void OnCreate() override;
  void OnTriggerBegin(Collider& other) override;
  void OnDestroy() override;

 protected:
  // state: false if it was set off, true if it stands again.
  virtual void UpdateBarrelState(bool state) = 0;
  void Stand();
  void BeginRespawn(float wait);
  void BeginReturn();

  Ref<GameManager> _gameManager;
  bool _destroyed = false;
  int _respawnTaskID = -1;       // of a frame task, which runs on while the barrel is inactive
  double _startRespawnTime = 0;  // when it blew up, on the network clock
  float _respawnRate = 10;       // seconds until it comes back, and between further attempts while a car is near

 private:
  void HurtCarsAround() const;
  void ExplodeBarrel();
  Routine Respawn(float time);
  void Drop();
  void FallTo(float height);

  ParticleMap _particleMap;
  float _damageRadius = 1;
  int _damage = 50;
  bool _respawnAnimation = true;  // it falls from the sky
  Vector3 _place;                 // relative to its parent
  double _lastSpark = 0;
};

// Shares its state with all peers: see BarrelManager.
class ExplosiveBarrel : public ExplosiveBarrelBase {
 public:
  int Index() const { return _index; }
  void Init(int index, GameManager& gameManager) override;
  void DoRespawn();         // as the new master client
  void ReturnWithOthers();  // after it came back on another peer

  void OnEnable() override;
  void OnDisable() override;
  void OnTriggerBegin(Collider& other) override;

 protected:
  void UpdateBarrelState(bool state) override;

 private:
  void BecomeHazard();

  int _index = 0;
  bool _isSetOff = false;  // by this peer, before the room has confirmed it
  Ref<AILibrary> _bots;    // bots avoid it while it stands
};

// Has its own state on each peer.
class ExplosiveBarrelLocal : public ExplosiveBarrelBase {
 public:
  void OnStart() override;

 protected:
  void UpdateBarrelState(bool state) override;
};

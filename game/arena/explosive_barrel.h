// Barrels that blow up at a touch, hurt and throw whoever is close, and come back some time later. Each peer sets them
// off with the cars that it controls.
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

  void DestroyBarrel(bool synchronise);  // synchronise: it has long been down, so without effects

  void OnCreate() override;
  void OnTriggerBegin(Collider& other) override;
  void OnDestroy() override;

 protected:
  // It was set off, or stands again.
  virtual void UpdateBarrelState(bool state) = 0;
  void Stand();
  void BeginRespawn(float wait);
  void BeginReturn();

  Ref<GameManager> _gameManager;
  bool _destroyed = false;
  int _respawnTaskID = -1;       // a frame task, for it goes on while the barrel is off
  double _startRespawnTime = 0;  // when it blew up, on the network clock
  float _respawnRate = 10;       // seconds until it comes back, if no car is near, and between further attempts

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

// Stands or is down on all peers alike: see BarrelManager.
class ExplosiveBarrel : public ExplosiveBarrelBase {
 public:
  int Index() const { return _index; }
  void Init(int index, GameManager& gameManager) override;
  void DoRespawn();         // this peer has become the master
  void ReturnWithOthers();  // it is back on another peer

  void OnEnable() override;
  void OnDisable() override;
  void OnTriggerBegin(Collider& other) override;

 protected:
  void UpdateBarrelState(bool state) override;

 private:
  void BecomeHazard();

  int _index = 0;
  bool _isSetOff = false;  // by this peer, and the room has not answered yet
  Ref<AILibrary> _bots;    // who avoid it while it stands
};

// Each peer has its own.
class ExplosiveBarrelLocal : public ExplosiveBarrelBase {
 public:
  void OnStart() override;

 protected:
  void UpdateBarrelState(bool state) override;
};

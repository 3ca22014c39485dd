// A power-up box in the arena. The car that drives into it gets a power-up, which the box draws. It comes back some
// seconds later.
#pragma once

#include <vector>

#include "engine/object/component.h"
#include "game/core/powerup_type.h"
#include "game/effects/particle_map.h"

class Car;
class Collider;
class Description;
class GameManager;

class PowerUpSpawner : public Component {
 public:
  static void Describe(Description& d);

  int Group() const { return _group; }  // 0 in ordinary matches; the tutorial has more
  int Index() const { return _index; }
  bool Visible() const { return _visible; }  // according to the room
  bool LocalCollected() const;               // taken as far as this peer knows: the room may not have confirmed it yet
  // The object that disappears; the spawner's own one if it has no separate box.
  SceneObject& PowerUpBox() const { return _powerUpBox ? *_powerUpBox : GetObject(); }
  void Init(int index, GameManager& gameManager);
  void SetRespawn(bool respawn);  // whether it comes back after it was taken
  void DoRespawn();               // restarts the remaining waiting time

  void CollectPowerup(bool state, bool synchronise);  // state: false if it was taken; synchronise: without effects
  void Settle();                                      // call when a claim for it is settled
  void Restore();                                     // the claim for it will never be confirmed
  virtual PowerupType SetupPowerup(Car& car);         // draws the type for that car
  // Each type that the car may get, repeated by its weight.
  static std::vector<PowerupType> PreparePowerupProbabilitiesList(const Car& car);
  static bool CheckPickupState(const Car& car);  // whether it has room for one, at least in the queue

  void OnCreate() override;
  void OnTriggerBegin(Collider& other) override;

 private:
  void Show(bool visible);
  void Vanish(bool synchronise);
  float Waited() const;
  void WaitFor(float seconds);
  Routine Spawn(float seconds);

  // Set in its template.
  int _group = 0;
  float _respawnRate = 10;  // seconds
  Ref<SceneObject> _powerUpBox;
  ParticleMap _hitParticleMap;

  Ref<GameManager> _gameManager;
  Ref<Collider> _collider;
  RoutineHandle _spawning;
  int _index = 0;
  bool _visible = true;
  bool _respawn = true;
  double _startRespawnTime = 0;  // network time at which it was taken
};

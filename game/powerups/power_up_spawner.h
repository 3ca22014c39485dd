// A box in the arena. The car that drives into it gets a power-up; which one, the box draws. Some seconds later it is
// there again.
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
  bool Visible() const { return _visible; }  // as the room says
  bool LocalCollected() const;               // taken as far as this peer knows: its own claim may not be answered yet
  // What stands to be taken: itself, if it has no box of its own.
  SceneObject& PowerUpBox() const { return _powerUpBox ? *_powerUpBox : GetObject(); }
  void Init(int index, GameManager& gameManager);
  void SetRespawn(bool respawn);  // whether it comes back after it was taken
  void DoRespawn();               // what is left of the waiting time begins again

  void CollectPowerup(bool state, bool synchronise);  // whether it is there; synchronise: without effects
  void Settle();                                      // somebody got it; the room may not know that it was back
  void Restore();                                     // the claim for it will never be answered
  virtual PowerupType SetupPowerup(Car& car);         // what it gives to that car
  // Each kind that the car may get, as often as it counts.
  static std::vector<PowerupType> PreparePowerupProbabilitiesList(const Car& car);
  static bool CheckPickupState(const Car& car);  // there is room for one, if only in the queue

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

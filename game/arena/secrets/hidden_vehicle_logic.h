// The secret of an arena: a vehicle that the player gets only by solving a puzzle there. A level has one of these. They
// heed the local player's car alone and tell nobody else.
#pragma once

#include <string>
#include <vector>

#include "engine/object/component.h"
#include "engine/object/event.h"
#include "game/effects/particle_map.h"

class Car;
class CollapsingArea;
class Description;
class HiddenVehicleUnlock;
class MapDoor;
class RamArea;
class SceneRigidbody;

class HiddenVehicleLogic : public Component {
 public:
  static void Describe(Description& d);

  const std::string& CarName() const { return _carName; }
  bool IsVehicleUnlocked = false;  // the player has it already
  void SetHiddenVehicleUnlock(HiddenVehicleUnlock& unlock) { _hiddenVehicleUnlock = unlock; }
  virtual void Reset() {}  // the player comes into play, and begins anew

 protected:
  const Car* PlayersCar() const;                 // none: nobody plays
  bool IsSolvedBy(const Collider& other) const;  // it belongs to the player's car, and there is something to win
  void Unlock();                                 // ends the player's match

 private:
  std::string _carName;
  Ref<SceneObject> _unlockAnimationGO;  // shown with the prize
  Ref<HiddenVehicleUnlock> _hiddenVehicleUnlock;
};

// On the local player's car: begins the arena's puzzle.
class HiddenVehicleUnlock : public Component {
 public:
  ::Car& Car() const;
  void UnlockHiddenVehicle(const std::string& carName, SceneObject* unlockAnimationGO);

  void OnStart() override;
};

// Drive a certain vehicle into ten heads of stone, then into the trigger.
class HiddenVehicleLogicDesert : public HiddenVehicleLogic {
 public:
  static void Describe(Description& d);
  void AddCollisionSphinx(::Car* car, SceneRigidbody* sceneRigidbody);
  void Reset() override;

  void OnTriggerBegin(Collider& other) override;

 private:
  int _sphinxHeadNeeded = 10;
  std::string _vehicleName = "Chuck";
  ParticleMap _unlockEffect;  // at the last head
  WiredEvent<> _onReadyToUnlock, _onReset;
  int _sphinxDestroyed = 0;
  bool _readyToUnlock = false;
};

// Find the trigger. What guards the way there is the level's own.
class HiddenVehicleLogicTrigger : public HiddenVehicleLogic {
 public:
  static void Describe(Description& d);
  void Reset() override { _readyToUnlock = true; }

  void OnTriggerBegin(Collider& other) override;

 private:
  bool _destroyWhenUnlocked = false;  // who has the vehicle already dies there
  bool _readyToUnlock = false;
};

class HiddenVehicleLogicJungle : public HiddenVehicleLogicTrigger {};
class HiddenVehicleLogicNarrow : public HiddenVehicleLogicTrigger {};

// Its guards begin anew with it.
class HiddenVehicleLogicVoxel : public HiddenVehicleLogicTrigger {
 public:
  static void Describe(Description& d);
  void Reset() override;

 private:
  std::vector<Ref<MapDoor>> _mapDoors;
  Ref<RamArea> _ramArea;
  std::vector<Ref<CollapsingArea>> _collapsingAreas;
};

// An arena's secret: a vehicle that the player gets only by solving a puzzle there. Each level has one of these. They
// react only to the local player's car and are not synchronised.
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
  virtual void Reset() {}  // called when the player spawns: starts the puzzle anew

 protected:
  const Car* PlayersCar() const;                 // null if the player has no car
  bool IsSolvedBy(const Collider& other) const;  // it is the player's car, and the vehicle is not won yet
  void Unlock();                                 // ends the player's match

 private:
  std::string _carName;
  Ref<SceneObject> _unlockAnimationGO;  // shown with the prize
  Ref<HiddenVehicleUnlock> _hiddenVehicleUnlock;
};

// On the local player's car: starts the arena's puzzle.
class HiddenVehicleUnlock : public Component {
 public:
  ::Car& Car() const;
  void UnlockHiddenVehicle(const std::string& carName, SceneObject* unlockAnimationGO);

  void OnStart() override;
};

// Solved by driving a certain vehicle into ten stone heads, then into the trigger.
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

// Solved by reaching the trigger. The level itself guards the way there.
class HiddenVehicleLogicTrigger : public HiddenVehicleLogic {
 public:
  static void Describe(Description& d);
  void Reset() override { _readyToUnlock = true; }

  void OnTriggerBegin(Collider& other) override;

 private:
  bool _destroyWhenUnlocked = false;  // destroys cars in the trigger if the player owns the vehicle already
  bool _readyToUnlock = false;
};

class HiddenVehicleLogicJungle : public HiddenVehicleLogicTrigger {};
class HiddenVehicleLogicNarrow : public HiddenVehicleLogicTrigger {};

// Also resets the doors and hazards that guard it.
class HiddenVehicleLogicVoxel : public HiddenVehicleLogicTrigger {
 public:
  static void Describe(Description& d);
  void Reset() override;

 private:
  std::vector<Ref<MapDoor>> _mapDoors;
  Ref<RamArea> _ramArea;
  std::vector<Ref<CollapsingArea>> _collapsingAreas;
};

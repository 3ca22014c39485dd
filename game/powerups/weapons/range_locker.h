// Finds targets for the WeaponSpawner on the same object. Each volley has a slot, which turns its launcher to the
// locked vehicle and passes that target on to the volley.
#pragma once

#include <string>
#include <vector>

#include "engine/math/vector.h"
#include "engine/object/component.h"

class Car;
class Description;
class Table;
class WeaponSpawner;

class RangeLocker : public Component {
 public:
  static void Describe(Description& d);

  int LockedTarget() const { return _lockedTarget; }  // number of locks, for bots; a vehicle may count twice

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnFrame() override;

 private:
  struct Locker {
    static void Describe(Description& d);

    Ref<Transform> _weaponPivot;
    std::string _lockAttachPoint = "roof";  // of the target
    Ref<SceneObject> _lockIndicator;        // shown while it is locked on
    Ref<Transform> _spawnGuide;

    Ref<Car> target;
    Vector3 offset;  // of the attach point
  };

  Routine UpdateRangeLocker();
  void LookForTargets();
  void EnableLock(Locker& locker, Car& target);
  void DisableLocks();
  void TurnPivot(const Locker& locker) const;
  Locker& SlotFor(const Vector3& centre);
  Locker& GetLocker(int volley) { return _locker[volley < std::ssize(_locker) ? volley : 0]; }
  void OnWillSendTable(Table& shot, int volley);
  void StopHomingLoopAudio() const;

  float _range = 15;      // metres
  float _updateRate = 1;  // seconds between two searches
  std::vector<Locker> _locker;

  Ref<WeaponSpawner> _spawner;
  int _lockedTarget = 0;
};

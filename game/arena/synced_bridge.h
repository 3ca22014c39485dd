// A frail bridge. A heavy car that stays on it makes it shake, and brings it down some seconds later, or behind itself
// when it drives off in time. The room holds the moment at which it falls, so it falls for all at once.
#pragma once

#include <limits>
#include <vector>

#include "game/arena/room_property_updater.h"

class Car;
class ClipPlayer;
class Collider;
class Description;
class ParticleSystem;

class SyncedBridge : public AbstractRoomPropertyUpdater {
 public:
  static void Describe(Description& d);

  void OnJoinedRoom() override {}
  void OnRoomPropertiesChanged(const Table& changed) override;
  void OnLeftRoom(bool switchingToSinglePlayer) override;
  void OnCreate() override;
  void OnFrame() override;
  void OnTriggerBegin(Collider& other) override;
  void OnTriggerEnd(Collider& other) override;

 private:
  std::string Key();
  std::string KeyVID();
  double TimeInRoom();  // 0: none
  void WriteTriggerTime(int viewID, double delay);

  void CountTime();
  void RunCollapse();
  void Collapse(double late);
  void RunRestoreSequence(double late);
  void Restore();

  std::string _collapseAnimation = "bridge collapse", _restoreAnimation = "bridge restore";
  Ref<ClipPlayer> _animation;
  float _triggerDelay = 1;  // seconds that a heavy car may stay
  float _weightLimit = 1;   // a car with a greater mass tag is heavy
  float _restoreTimer = 3;  // seconds until it is built up again
  Ref<ParticleSystem> _effect;
  Ref<Collider> _triggerArea;
  Ref<SceneObject> _bridgeModel;
  Ref<Collider> _bridgeCollider;
  Ref<SceneObject> _navMeshCarver;  // keeps bots away while it is down
  float _shakeAmount = 0.125f;
  float _lagBuffer = 1;              // seconds that it stands behind a car that left it
  double _collapseDelaySeconds = 5;  // seconds of shaking

  struct HeavyCar {
    Ref<Car> car;
    float seconds = 0;  // on the bridge; below 0: it has told the room
  };
  std::vector<HeavyCar> _enteredCars;  // of this peer
  double _collapseTime = 0;            // on the network clock
  bool _bridgeCollapsing = false;
  double _lastDeltaTime = 0;  // what was left in the last frame
  Vector3 _originalBridgePosition;
};

// A weak bridge. When a heavy car stays on it, it shakes and collapses some seconds later; when the car leaves in time,
// it collapses behind the car. The time of the collapse is a property of the room, so it is the same for all players.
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
  double TimeInRoom();  // 0 if there is none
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
  float _lagBuffer = 1;              // seconds until it collapses behind a car that left it
  double _collapseDelaySeconds = 5;  // seconds of shaking

  struct HeavyCar {
    Ref<Car> car;
    float seconds = 0;  // on the bridge; negative once the room was told
  };
  std::vector<HeavyCar> _enteredCars;  // of this peer
  double _collapseTime = 0;            // on the network clock
  bool _bridgeCollapsing = false;
  double _lastDeltaTime = 0;  // seconds that were left in the last frame
  Vector3 _originalBridgePosition;
};

// A machine that turns to and fro, catches a car that drives into its seat, and throws it across the arena. The car's
// own peer tells the room; the master client makes the catapult ready again.
#pragma once

#include "engine/math/curve.h"
#include "game/arena/room_property_updater.h"
#include "game/core/utils.h"
#include "game/effects/particle_map.h"

class Car;
class ClipPlayer;
class Collider;
class Description;
class RigidBody;

class Catapult : public AbstractRoomPropertyUpdater {
 public:
  enum class State : uint8_t { Ready = 1, Triggered = 2 };

  static void Describe(Description& d);
  State CurrentState() const { return _currentState; }

  void OnJoinedRoom() override;
  void OnRoomPropertiesChanged(const Table& changed) override;
  void OnLeftRoom(bool switchingToSinglePlayer) override;
  void OnCreate() override;
  void OnFrame() override;
  void OnLateFrame() override;
  void OnTriggerBegin(Collider& other) override;

 private:
  std::string UID();
  std::string UIDState() { return UID() + "s"; }
  std::string UIDTimeStamp() { return UID() + "p"; }
  std::string UIDCurveTime() { return UID() + "c"; }
  Table Stamped(State state);
  void ResetCatapult(bool cas);  // cas: compare-and-swap, only if the room still has it as triggered
  void SetCurveTime(float time);
  void BecomeReady(float curveTime);

  Routine CheckProxyAlive();
  // elapsed: seconds since the car was caught.
  Routine RunAnimation(Ref<Car> car, float elapsed);
  void CarryIn(Car& car);
  void Launch(Car& car);
  Routine AddTorque(Ref<RigidBody> body);
  void Zoom(bool isPlayers, float offset, const EaseDefinition& ease, float delay = 0) const;

  Curve _rotationCurve;  // degrees over seconds; repeats
  Ref<Transform> _rotationPivot;
  Vector3 _launchForce, _torque;  // in pivot space; the force acts for one step, the torque for a second
  Ref<Transform> _parent;         // the seat
  Ref<ClipPlayer> _animation;
  float _cameraZoomInAmount = 2;
  EaseDefinition _cameraZoomInEase;
  float _cameraZoomOutAmount = 2;
  EaseDefinition _cameraZoomOutEase, _cameraZoomBackEase;
  // Seconds.
  float _carTweenTime = 1;  // until the car sits
  float _initialDelay = 2;  // from the catch to the throw
  float _launchDelay = 0.2f;
  float _restoreTimer = 6;
  ParticleMap _launchParticle, _trailParticle;
  Ref<Car> _carProxy;  // a model that is shown in the seat all the time

  Ref<Collider> _collider;
  Quaternion _initialRotation;
  float _curveTime = 0;
  double _lastRealTime = 0;
  bool _rotate = false;
  State _currentState = State::Ready;
  double _lastTimeStamp = 0;
  RoutineHandle _resetCheckRoutine;
};

// The secret of the moon: when all dishes are turned the same way, a saucer comes. It is hostile until it gets the
// object that it came for; then it takes the player along.
#pragma once

#include <vector>

#include "engine/animation/clip_player.h"
#include "game/arena/secrets/hidden_vehicle_logic.h"
#include "game/core/utils.h"

class HiddenVehicleLogicMoon;

// A dish that turns one step further each time the player rams it.
class Satellite : public Component {
 public:
  static void Describe(Description& d);

  int CurrentDirection() const { return _currentDirection; }
  void SetLocked(bool locked);  // stops it from turning, and shows that
  void Reset(HiddenVehicleLogicMoon& logic);
  Event<Satellite&> onRotate;  // after each turn

  void OnContactBegin(const Contact& contact) override;

 private:
  Quaternion Direction() const;
  void FinishTurn();

  TweenSettings _rotationEase{.duration = 1, .ease = Ease::OutBounce};
  ParticleMap _hitParticle;
  Ref<SceneObject> _activatedEffect;
  std::vector<float> _directions;  // degrees about the upward axis
  Ref<Transform> _satellite;       // the part that turns
  float _minHitVelocity = 5;       // metres per second

  int _currentDirection = 0;
  bool _hit = false;
  bool _locked = false;
  Ref<HiddenVehicleLogicMoon> _logic;
};

class HiddenVehicleLogicMoon : public HiddenVehicleLogic {
 public:
  static void Describe(Description& d);
  enum class State : int { Ready, Hostile, NonHostile, Unlocked };

  int SatelliteDirectionIndex() const { return _satelliteDirectionIndex; }
  State CurrentState() const { return _currentState; }
  void Reset() override;
  void OnSatelliteRotate(Satellite& satellite);

  void OnCreate() override;
  void OnStart() override;
  void OnTriggerBegin(Collider& other) override;

 private:
  void Show(const Ref<AnimationClip>& clip, State nextState);
  Routine WaitForAnimation(std::string clip, State nextState);
  void KickBack(Car& car) const;
  static void PlaySound(const char* sound);

  Ref<Collider> _targetCollider;  // of the object that calms the saucer
  int _satelliteDirectionIndex = 0;
  Ref<ClipPlayer> _animation;
  Ref<AnimationClip> _moveAnimation, _flagAnimation;
  float _kickBackAmount = 10;  // metres per second
  int _damage = 2;

  std::vector<Ref<Satellite>> _satellites;
  Ref<Collider> _collider;
  State _currentState = State::Ready;
  RoutineHandle _waiting;
};

// Two platforms on one rope: the lighter one rises. The master client decides on the direction.
#pragma once

#include <vector>

#include "engine/object/event.h"
#include "game/arena/room_property_updater.h"

class Car;
class Description;
class LineRenderer;
class RigidBody;

// Belongs on the platform's object, which has a kinematic body and a trigger for the cars on it.
class PulleyPlatform : public Component {
 public:
  static void Describe(Description& d);

  float RelativeMovement() const;  // metres below its pulley
  void SetRelativeMovement(float metres);
  float TotalMass() const;  // of the cars on it
  Event<> onMassChanged;

  void OnStart() override;
  void OnStep() override;
  void OnFrame() override;
  void OnLateFrame() override;
  void OnTriggerBegin(Collider& other) override;
  void OnTriggerEnd(Collider& other) override;

 private:
  Ref<RigidBody> _platformRigidbody;
  Ref<Transform> _pivotTransform;  // the pulley
  Ref<LineRenderer> _lineRenderer;
  float _maxRange = 10;  // metres below the pulley
  std::vector<Ref<Car>> _vehicleInsideArea;
  Vector3 _targetPosition;  // where it is after the next physics step
};

class PulleySystem : public AbstractRoomPropertyUpdater {
 public:
  enum class MovingState : int { Balanced, LiftingLeft, LiftingRight };

  static void Describe(Description& d);

  void OnJoinedRoom() override {}
  void OnRoomPropertiesChanged(const Table&) override {}
  void OnLeftRoom(bool) override {}
  void OnStart() override;
  void OnFrame() override;

 private:
  void UpdateMovingState();
  void ShareMovingState();
  std::string MovingStateKey() const;
  void SetInMoving(bool moving);

  Ref<PulleyPlatform> _leftPlatform, _rightPlatform;
  float _movementSpeed = 3;  // metres per second, at most
  int _networkIndex = 0;     // unique for each pair of a level
  float _accleration = 1;
  MovingState _movingStateWhenBalanced = MovingState::Balanced;
  MovingState _movingState = MovingState::Balanced;
  float _currentSpeed = 0;  // positive while the right one rises
  bool _inMoving = false;   // the sound of the rope is playing
};

const EnumMembers& MembersOf(PulleySystem::MovingState);

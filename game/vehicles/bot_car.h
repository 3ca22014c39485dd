// Drives a bot's vehicle. Its brain orders where to go; the driver finds the way there on the navigation mesh and holds
// the same buttons that a player would. Where another peer controls the vehicle it only bears the name.
#pragma once

#include <array>

#include "engine/math/vector.h"
#include "engine/navigation/navigation.h"
#include "game/vehicles/stuck_recovery.h"
#include "game/vehicles/vehicle_controller.h"

class PoolableBotBrain;

class BotCar final : public AbstractVehicleController, public IAICar {
 public:
  BotCar(Car& vehicle, bool hasSwappedImplementation, const std::string& oldUserName);

  void UpdateName();    // on its indicator
  void GiveNameBack();  // to the player who once drove the car, if he is back in another one

  Car* Target() const { return _target.Get(); }
  void SetTarget(Car& target);  // to chase; nothing while it chases another one
  void SetTargetPosition(const Vector3& position);
  void GoRandomPosition();
  bool HasGivenUp(const Vector3& position) const;  // what lay there: it could not be reached

  void OnFrame() override;
  void RefreshLocalControlCache() override { UpdateName(); }
  void SteerCar() override;
  int GetAvailablePowerupStatsModifier(PowerupType type) override;
  void OnDestroy() override;

 private:
  bool HasItsPlayerComeBack() const;
  int GetRandomAILevel() const;
  Vector3 GetRandomPosition() const;
  void CalculatePath(const Vector3& position);
  float PathLeft() const;
  void GiveUpIfStuck();

  BotSteering ChooseSteering();
  Vector3 AimPoint() const;
  BotSteering SteeringTo(const Vector3& aim) const;
  Transform* HazardAhead() const;
  ButtonState ButtonsFor(const BotSteering& steering) const;

  Ref<Car> _target;  // of the chase
  Vector3 _targetPosition;
  std::array<Vector3, 50> _corners;  // of the path
  int _cornerCount = 0;
  int _currentNode = 0;  // the corner that it drives to
  NavPath _navPath;
  bool _inGoRandomPosition = false;
  double _goRandomPositionStartTime = 0;
  double _lastTimeFindingPathForTarget = 0;
  float _nearest = 0;  // least way that was left to where it was ordered, and since when
  double _nearestTime = 0;
  Vector3 _givenUp;
  double _givenUpUntil = 0;
  BotSteering _steering;
  double _lastSteeringTime = 0;
  float _side = 1;  // where it wants to go in the end: -1 left, 1 right
  StuckRecovery _recovery;
  Ref<PoolableBotBrain> _poolableBotBrain;
};

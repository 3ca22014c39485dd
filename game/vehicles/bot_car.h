// Drives a bot's vehicle. The brain chooses the destination; this class finds a path on the navigation mesh and presses
// the buttons that a player would. Where another peer controls the vehicle, it only holds the name.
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
  void GiveNameBack();  // takes a bot's name if the player whose name it has is back in another car

  Car* Target() const { return _target.Get(); }
  void SetTarget(Car& target);  // to chase; ignored while it chases another one
  void SetTargetPosition(const Vector3& position);
  void GoRandomPosition();
  bool HasGivenUp(const Vector3& position) const;  // whether this place could not be reached a short while ago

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
  float _nearest = 0;  // shortest remaining path to the target position so far, and when that was
  double _nearestTime = 0;
  Vector3 _givenUp;
  double _givenUpUntil = 0;
  BotSteering _steering;
  double _lastSteeringTime = 0;
  float _side = 1;  // on which the destination lies: -1 left, 1 right
  StuckRecovery _recovery;
  Ref<PoolableBotBrain> _poolableBotBrain;
};

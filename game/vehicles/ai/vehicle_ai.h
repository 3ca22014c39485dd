// Utility AI of bots: each context is about one other car. The considerations of the other files here score the actions
// in actions.cpp; only content names them.
#pragma once

#include <array>
#include <vector>

#include "engine/decision/decision.h"
#include "engine/math/curve.h"
#include "game/vehicles/car.h"

class BotCar;

class VehicleAIContext final : public DecisionContext {
 public:
  void Setup(Car& owner, Car& target);
  Car& Owner() const { return *_owner; }
  Car& Target() const { return *_target; }  // the other car

  // Results of the search considerations; null if nothing was found.
  Ref<Transform> TargetHealth, TargetPowerup, TargetCoin;

 private:
  Ref<Car> _owner, _target;
};

class VehicleAIMainContextFactory final : public ContextFactory {
 public:
  static constexpr int MAX_PLAYER = 12;
  static void Describe(Description& d);

  void Setup(GameManager& gameManager, Car& owner);
  const std::vector<DecisionContext*>& AllContexts() override;

 private:
  bool _playerOnly = false;  // leaves bots alone
  Ref<GameManager> _gameManager;
  Ref<Car> _owner;
  std::array<VehicleAIContext, MAX_PLAYER> _vehicleAIContexts;
  std::vector<DecisionContext*> _contexts;
};

class VehicleAIConsideration : public Consideration {
 public:
  float MakeConsideration(DecisionContext& context) final;  // 0 where another peer controls the bot
  float LastScore() const { return _lastScore; }

 protected:
  virtual float MakeConsideration(VehicleAIContext& context) = 0;

  static bool CheckDistance(const Car& owner, const Car& target, float range);
  // Angle between the line to the target and a direction, in degrees.
  static float AngleToVehicleCertainDirection(const Car& current, const Car& target, const Vector3& alignDirection);

 private:
  float _lastScore = 0;
};

// Scores a measured number by a curve.
class CurveConsideration : public VehicleAIConsideration {
 public:
  static void Describe(Description& d);

 protected:
  virtual float Measure(VehicleAIContext& context) = 0;
  float MakeConsideration(VehicleAIContext& context) override { return _animationCurve.Evaluate(Measure(context)); }

 private:
  Curve _animationCurve;
};

class YesNoConsideration : public VehicleAIConsideration {
 public:
  static void Describe(Description& d);

 protected:
  virtual bool IsSo(VehicleAIContext& context) = 0;
  float MakeConsideration(VehicleAIContext& context) override { return IsSo(context) ? _yesValue : _noValue; }

 private:
  float _yesValue = 1, _noValue = 0;
};

class VehicleAIAction : public Action {
 public:
  void Perform(DecisionContext& context) final;  // does nothing where another peer controls the bot

 protected:
  virtual void PerformBotAction(VehicleAIContext& context, BotCar& botcar) = 0;
};

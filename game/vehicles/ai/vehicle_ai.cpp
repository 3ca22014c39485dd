#include "game/vehicles/ai/vehicle_ai.h"

#include "engine/object/describe.h"
#include "game/match/game_manager.h"
#include "game/vehicles/bot_car.h"

REGISTER_TYPE(VehicleAIMainContextFactory)

void VehicleAIContext::Setup(Car& owner, Car& target) {
  _owner = owner;
  _target = target;
}

void VehicleAIMainContextFactory::Describe(Description& d) { FIELDS(d, VehicleAIMainContextFactory, _playerOnly); }

void VehicleAIMainContextFactory::Setup(GameManager& gameManager, Car& owner) {
  _gameManager = gameManager;
  _owner = owner;
}

const std::vector<DecisionContext*>& VehicleAIMainContextFactory::AllContexts() {
  _contexts.clear();
  if (!_owner) return _contexts;
  const std::vector<Car*>& cars = _gameManager->ActiveCars();
  for (size_t i = 0; i < cars.size() && i < MAX_PLAYER; ++i) {
    if (_owner == cars[i] || (_playerOnly && !cars[i]->IsDrivenByPlayer())) continue;
    _vehicleAIContexts[i].Setup(*_owner, *cars[i]);
    _contexts.push_back(&_vehicleAIContexts[i]);
  }
  return _contexts;
}

float VehicleAIConsideration::MakeConsideration(DecisionContext& context) {
  auto& vehicleContext = static_cast<VehicleAIContext&>(context);  // a vehicle's brain has no other kind
  _lastScore = vehicleContext.Owner().LocalControl() ? MakeConsideration(vehicleContext) : 0;
  return _lastScore;
}

bool VehicleAIConsideration::CheckDistance(const Car& owner, const Car& target, float range) {
  return LengthSquared(owner.GetTransform().Position() - target.GetTransform().Position()) < range * range;
}

float VehicleAIConsideration::AngleToVehicleCertainDirection(const Car& current, const Car& target,
                                                             const Vector3& alignDirection) {
  return Angle(target.GetTransform().Position() - current.GetTransform().Position(), alignDirection);
}

void CurveConsideration::Describe(Description& d) { FIELDS(d, CurveConsideration, _animationCurve); }

void YesNoConsideration::Describe(Description& d) { FIELDS(d, YesNoConsideration, _yesValue, _noValue); }

void VehicleAIAction::Perform(DecisionContext& context) {
  auto& vehicleContext = dynamic_cast<VehicleAIContext&>(context);
  auto* bot = dynamic_cast<BotCar*>(&vehicleContext.Owner().Implementation());
  if (bot && vehicleContext.Owner().LocalControl()) PerformBotAction(vehicleContext, *bot);
}

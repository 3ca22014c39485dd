#include "game/vehicles/ai/poolable_bot_brain.h"

#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "game/vehicles/ai/vehicle_ai.h"
#include "game/vehicles/bot_car.h"

REGISTER_TYPE(PoolableBotBrain)

void PoolableBotBrain::Describe(Description& d) {
  DecisionComponent::Describe(d);
  FIELDS(d, PoolableBotBrain, _hazardRadius, _hazardScanLength);
}

void PoolableBotBrain::Setup(GameManager& gameManager, Car& owner, BotCar& aiLogic) {
  if (auto* factory = GetObject().Find<VehicleAIMainContextFactory>()) factory->Setup(gameManager, owner);
  _aiLogic = aiLogic;
}

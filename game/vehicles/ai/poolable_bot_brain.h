// A bot's brain, with one child object for each action. Its template also has a VehicleAIMainContextFactory.
#pragma once

#include "engine/decision/decision.h"

class BotCar;
class Car;
class GameManager;

class PoolableBotBrain final : public DecisionComponent {
 public:
  static void Describe(Description& d);

  void Setup(GameManager& gameManager, Car& owner, BotCar& aiLogic);
  BotCar* AILogic() const { return _aiLogic.Get(); }
  float HazardRadius() const { return _hazardRadius; }
  float HazardScanLength() const { return _hazardScanLength; }

 private:
  float _hazardRadius = 3;  // metres to either side of the path ahead
  float _hazardScanLength = 10;
  Ref<BotCar> _aiLogic;
};

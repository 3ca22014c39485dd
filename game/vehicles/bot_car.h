// Drives a bot's vehicle.
#pragma once

#include "game/vehicles/vehicle_controller.h"

class BotCar : public AbstractVehicleController, public IAICar {
 public:
  BotCar(Car& vehicle, bool isTakenOver, std::string name);

  void SteerCar() override {}
};

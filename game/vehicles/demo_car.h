// Driver of the car that the player has to ram in the tutorial: it never moves by itself.
#pragma once

#include "game/vehicles/vehicle_controller.h"

class DemoCar final : public AbstractVehicleController, public IAICar {
 public:
  explicit DemoCar(Car& car);

  void SteerCar() override {}
};

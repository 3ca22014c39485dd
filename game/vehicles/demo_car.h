// Drives the vehicle that waits in the training to be rammed: it never moves by itself and scores for nobody.
#pragma once

#include "game/vehicles/vehicle_controller.h"

class DemoCar final : public AbstractVehicleController, public IAICar {
 public:
  explicit DemoCar(Car& car);

  void SteerCar() override {}
};

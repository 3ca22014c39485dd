// Drives a human player's vehicle: on that player's own machine by keys, elsewhere not at all.
#pragma once

#include "game/vehicles/vehicle_controller.h"

class PlayerCar : public AbstractVehicleController, public IPlayerCar {
 public:
  explicit PlayerCar(Car& vehicle);

  void OnFrame() override;
  void SteerCar() override;
};

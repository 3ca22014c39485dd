// Drives a vehicle that stands in the arena as scenery.
#pragma once

#include "game/vehicles/vehicle_controller.h"

class StaticCar final : public NullCar {
 public:
  explicit StaticCar(Car& vehicle);
};

// Drives a human player's vehicle: on that player's own machine by keys, elsewhere not at all.
#pragma once

#include <memory>

#include "engine/math/vector.h"
#include "game/vehicles/vehicle_controller.h"

class CarEngine;

class PlayerCar : public AbstractVehicleController, public IPlayerCar {
 public:
  explicit PlayerCar(Car& vehicle);
  ~PlayerCar() override;

  bool Blinded = false;  // by a flash that covers this player's screen

  CarEngine* Engine();  // as it is heard; none but on the player's own machine

  void OnFrame() override;
  void SteerCar() override;
  void OnDestroy() override;

 private:
  std::unique_ptr<CarEngine> _engine;
  Vector3 _lastPosition;
};

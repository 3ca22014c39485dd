#include "game/vehicles/bot_car.h"

BotCar::BotCar(Car& vehicle, bool, std::string name) : AbstractVehicleController(vehicle) {
  _userName = std::move(name);
}

#include "game/vehicles/demo_car.h"

#include "game/core/string_library.h"

DemoCar::DemoCar(Car& car) : AbstractVehicleController(car) {
  CreateScore();
  _userName = StringLibrary::GetString("demo_car_name");
  ShowUserName(_userName);
}

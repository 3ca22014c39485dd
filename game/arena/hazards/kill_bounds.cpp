#include "game/arena/hazards/kill_bounds.h"

#include "engine/object/describe.h"
#include "game/match/game_manager.h"
#include "game/vehicles/car.h"
#include "game/vehicles/vehicle_controller.h"

REGISTER_TYPE(KillBounds)

void KillBounds::Describe(Description& d) { FIELDS(d, KillBounds, _bounds, _killDistanceBufferSquared); }

Routine KillBounds::Watch() {
  for (;;) {
    if (GameManager::Instance()) KillOutside();
    co_await Seconds(1);
  }
}

void KillBounds::KillOutside() const {
  const std::vector<Car*> cars = GameManager::Instance()->ActiveCars();
  for (Car* car : cars) {
    if (!car->LocalControl() || car->IsSinking()) continue;
    if (!dynamic_cast<AbstractVehicleController*>(&car->Implementation())) continue;
    const Vector3 place = car->GetTransform().Position();
    if (LengthSquared(place - Bounds().ClosestPoint(place)) <= _killDistanceBufferSquared) continue;
    car->Perish(DamageContext::Pit);
  }
}

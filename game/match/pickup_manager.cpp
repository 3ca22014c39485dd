#include "game/match/pickup_manager.h"

#include <algorithm>

#include "game/match/game_manager.h"
#include "game/vehicles/car.h"

Car* PickupClaims::Settle(int place, const NetworkMessageInfo& info) {
  const auto claim = std::find_if(_claims.begin(), _claims.end(), [&](const Claim& one) { return one.place == place; });
  if (claim == _claims.end()) return nullptr;
  const Ref<Car> car = claim->car;
  _claims.erase(claim);
  return info.sender->IsLocal() ? car.Get() : nullptr;
}

bool PickupClaims::IsInReach(const Vector3& place, const NetworkMessageInfo& info) {
  const auto& cars = GameManager::Instance()->ActiveCars();
  return std::any_of(cars.begin(), cars.end(), [&](const Car* car) {
    return car->IsOf(*info.sender) && Distance(car->GetTransform().Position(), place) < Reach;
  });
}

bool PickupClaims::Include(int place) const {
  return std::any_of(_claims.begin(), _claims.end(), [&](const Claim& one) { return one.place == place; });
}

bool PickupClaims::AreOfOwnCar(int place) const {
  return std::any_of(_claims.begin(), _claims.end(), [&](const Claim& one) {
    return one.place == place && one.car && one.car->NetworkView()->IsMine();
  });
}

std::vector<int> PickupClaims::Forget() {
  std::vector<int> places;
  for (const Claim& claim : std::exchange(_claims, {})) places.push_back(claim.place);
  return places;
}

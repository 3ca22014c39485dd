#include "game/arena/water/water_gun.h"

#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "game/match/game_manager.h"
#include "game/powerups/damage_zone.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(WaterGun)

void WaterGun::Describe(Description& d) {
  DamageZoneNeutralizerBase::Describe(d);
  FIELDS(d, WaterGun, _indicatorRing);
}

void WaterGun::OnStart() {
  if (_indicatorRing) _indicatorRing->SetActive(false);
}

void WaterGun::OnFrame() {
  const GameManager* manager = GameManager::Instance();
  if (_indicatorRing && manager) _indicatorRing->SetActive(IsVehicleCandidateVictim(manager->CurrentPlayerCar()));
}

void WaterGun::OnTriggerStay(Collider& other) {
  Car* car = other.GetObject().FindUp<Car>();
  if (!IsVehicleCandidateVictim(car)) return;
  auto* fire = dynamic_cast<DamageZone*>(car->CurrentPowerup());
  if (!fire) return;
  fire->Neutralise(*this);
  NeutralizeDamageZone(car->GetTransform(), &car->RigidBody());
}

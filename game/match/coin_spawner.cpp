#include "game/match/coin_spawner.h"

#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "game/match/game_manager.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(CoinSpawner)

void CoinSpawner::Describe(Description& d) { FIELDS(d, CoinSpawner, _group, _visibleObjects, _hitParticleMap); }

void CoinSpawner::OnCreate() {
  _collider = GetObject().Find<Collider>();
  Show(false);  // until the room's properties say that a crown is here; some matches have none
}

void CoinSpawner::Init(int index, GameManager& gameManager) {
  _index = index;
  _gameManager = &gameManager;
}

bool CoinSpawner::LocalCollected() const { return !_collider->IsEnabled(); }

void CoinSpawner::Show(bool visible) {
  for (auto& object : _visibleObjects) {
    if (object) object->SetActive(visible);
  }
  if (_collider) _collider->SetEnabled(visible);
}

void CoinSpawner::Collect(bool state, bool synchronise) {
  const bool wasVisible = std::exchange(_visible, state);
  Show(state);  // even if unchanged: a new master may have restored a crown that was just hidden
  if (wasVisible && !state && !synchronise) _hitParticleMap.Spawn(GetTransform().Position());
}

void CoinSpawner::OnTriggerBegin(Collider& other) {
  if (Car* car = other.GetObject().FindUp<Car>()) CollectByCar(*car);
}

void CoinSpawner::CollectByCar(Car& car) {
  if (!car.LocalControl() || !_gameManager) return;
  Show(false);  // so that it is requested only once; the relay decides which car gets it
  _gameManager->CollectCoin(*this, car);
}

void CoinSpawner::Restore() { Show(_visible); }

#include "game/match/barrel_manager.h"

#include <array>

#include "engine/object/app.h"
#include "game/arena/explosive_barrel.h"
#include "game/core/space_utils.h"

void BarrelManager::CollectItemsInScene() {
  _explosiveBarrels = Utils::SpatialSort<ExplosiveBarrel>();
  if (_explosiveBarrels.size() > MaxBarrels) {
    App::Current().log.Warning("The level has more barrels than a room can tell of; the last ones are missing",
                               _explosiveBarrels.front()->GetObject().Name());
    for (size_t i = MaxBarrels; i < _explosiveBarrels.size(); ++i) {
      _explosiveBarrels[i]->GetObject().SetActive(false);
    }
    _explosiveBarrels.resize(MaxBarrels);
  }
  _gridArea = NewGrid();
  for (int i = 0; i < std::ssize(_explosiveBarrels); ++i) {
    _explosiveBarrels[i]->Init(i, _gameManager);
    _gridArea.InjectIntoGrid(_explosiveBarrels[i], _explosiveBarrels[i]->GetTransform().Position(), 1, i);
  }
  _synchronise = true;
}

void BarrelManager::InitRoomState() {
  _synchronise = false;
  _flags.Clear();
  for (const ExplosiveBarrel* barrel : _explosiveBarrels) _flags.Set(barrel->Index(), true);
  _flags.WriteAll();
}

void BarrelManager::PushNewState() { _flags.Write(); }

void BarrelManager::Show() {
  for (ExplosiveBarrel* barrel : _explosiveBarrels) {
    if (_flags[barrel->Index()]) {
      barrel->ReturnWithOthers();
    } else {
      barrel->DestroyBarrel(_synchronise);
    }
  }
}

void BarrelManager::OnMasterClientSwitched() {
  if (!_flags.AreInRoom()) return InitRoomState();
  for (ExplosiveBarrel* barrel : _explosiveBarrels) barrel->DoRespawn();
}

void BarrelManager::DestroyBarrelWithRange(const Vector3& position, float radius) {
  std::array<ExplosiveBarrel*, MaxBarrels> near;
  const int count = GetBarrelsInRange(position, radius, near);
  for (int i = 0; i < count; ++i) {
    const Vector3 way = near[i]->GetTransform().Position() - position;
    if (near[i]->GetObject().IsActive() && LengthSquared(way) < radius * radius) {
      UpdateState(near[i]->Index(), false, true);
    }
  }
}

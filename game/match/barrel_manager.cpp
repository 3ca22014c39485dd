#include "game/match/barrel_manager.h"

#include <array>

#include "engine/network/relay_client.h"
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
  _flags = static_cast<uint32_t>((uint64_t{1} << _explosiveBarrels.size()) - 1);
  PushNewState();
}

void BarrelManager::PushNewState() {
  auto& client = App::Current().Part<RelayClient>();
  if (client.Room()) client.SetProperties(Table{{KEY_BARREL_STATE_A, static_cast<int>(_flags)}});
}

void BarrelManager::UpdateState(int index, bool state, bool pushState) {
  const uint32_t flag = uint32_t{1} << index;
  _flags = state ? _flags | flag : _flags & ~flag;
  if (pushState) PushNewState();
}

void BarrelManager::ApplyStateChange(const Table& changed) {
  const Value* flags = changed.Find(KEY_BARREL_STATE_A);
  if (!flags || !flags->Is<int>()) return;
  _flags = static_cast<uint32_t>(flags->As<int>());
  for (ExplosiveBarrel* barrel : _explosiveBarrels) {
    if (_flags >> barrel->Index() & 1) {
      barrel->StandIfForgotten();
    } else {
      barrel->DestroyBarrel(_synchronise);
    }
  }
  _synchronise = false;
}

void BarrelManager::OnMasterClientSwitched() {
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

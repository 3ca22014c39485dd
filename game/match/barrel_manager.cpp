#include "game/match/barrel_manager.h"

void BarrelManager::InitRoomState() {}
void BarrelManager::DestroyBarrelWithRange(const Vector3&, float) {}
void BarrelManager::CollectItemsInScene() {}
void BarrelManager::OnMasterClientSwitched() {}
void BarrelManager::PushNewState() {}
void BarrelManager::UpdateState(int, bool, bool) {}
void BarrelManager::ApplyStateChange(const Table&) {}

#include "game/powerups/powerup_manager.h"

void PowerupManager::InitRoomState() {}
void PowerupManager::ClearAll(bool) {}
void PowerupManager::SpawnGroup(int, bool) {}
void PowerupManager::Collect(PowerUpSpawner&, Car&, PowerupType) {}
void PowerupManager::Collected(PowerupType, int, const NetworkMessageInfo&) {}
void PowerupManager::CollectItemsInScene() {}
void PowerupManager::OnMasterClientSwitched() {}
void PowerupManager::PushNewState() {}
void PowerupManager::UpdateState(int, bool, bool) {}
void PowerupManager::ApplyStateChange(const Table&) {}

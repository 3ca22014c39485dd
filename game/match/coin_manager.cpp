#include "game/match/coin_manager.h"

void CoinManager::SpawnInitialCrowns(int) {}
void CoinManager::ClearAll(bool) {}
void CoinManager::Collect(CoinSpawner&, Car&) {}
void CoinManager::Collected(int, const NetworkMessageInfo&) {}
void CoinManager::CollectItemsInScene() {}
void CoinManager::OnMasterClientSwitched() {}
void CoinManager::PushNewState() {}
void CoinManager::UpdateState(int, bool, bool) {}
void CoinManager::ApplyStateChange(const Table&) {}

// The crowns of a level: which of its crown points hold one. The master decides and writes it to the room; of two cars
// at one crown, the first whose request the relay passes on gets it.
#pragma once

#include "engine/network/network_message_info.h"
#include "game/match/networked_scene_object_manager.h"

class Car;
class CoinSpawner;

class CoinManager : public AbstractNetworkedSceneObjectManager {
 public:
  using AbstractNetworkedSceneObjectManager::AbstractNetworkedSceneObjectManager;

  void SpawnInitialCrowns(int group);
  void ClearAll(bool respawn);
  void Collect(CoinSpawner& spawner, Car& car);
  void Collected(int spawnerIndex, const NetworkMessageInfo& info);

  void CollectItemsInScene() override;
  void OnMasterClientSwitched() override;
  void PushNewState() override;
  void UpdateState(int index, bool state, bool pushState) override;
  void ApplyStateChange(const Table& changed) override;
};

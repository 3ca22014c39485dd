// The power-up boxes of a level: which of them stand. Of two cars at one box, the first whose request the relay passes
// on gets it.
#pragma once

#include <vector>

#include "engine/network/network_message_info.h"
#include "game/core/powerup_type.h"
#include "game/match/networked_scene_object_manager.h"

class Car;
class PowerUpSpawner;

class PowerupManager : public AbstractNetworkedSceneObjectManager {
 public:
  using AbstractNetworkedSceneObjectManager::AbstractNetworkedSceneObjectManager;

  const std::vector<PowerUpSpawner*>& Spawners() const { return _spawners; }
  void InitRoomState();
  void ClearAll(bool respawn);
  void SpawnGroup(int group, bool respawn);
  void Collect(PowerUpSpawner& spawner, Car& car, PowerupType powerupType);
  void Collected(PowerupType powerupType, int spawnerIndex, const NetworkMessageInfo& info);

  void CollectItemsInScene() override;
  void OnMasterClientSwitched() override;
  void PushNewState() override;
  void UpdateState(int index, bool state, bool pushState) override;
  void ApplyStateChange(const Table& changed) override;

 private:
  std::vector<PowerUpSpawner*> _spawners;
};

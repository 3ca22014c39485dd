// The explosive barrels of a level: which of them stand. Whoever sets one off writes it to the room.
#pragma once

#include "engine/math/vector.h"
#include "game/match/networked_scene_object_manager.h"

class BarrelManager : public AbstractNetworkedSceneObjectManager {
 public:
  using AbstractNetworkedSceneObjectManager::AbstractNetworkedSceneObjectManager;

  void InitRoomState();
  void DestroyBarrelWithRange(const Vector3& position, float radius);

  void CollectItemsInScene() override;
  void OnMasterClientSwitched() override;
  void PushNewState() override;
  void UpdateState(int index, bool state, bool pushState) override;
  void ApplyStateChange(const Table& changed) override;
};

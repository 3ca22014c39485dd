// The explosive barrels of a level: which of them stand. Whoever sets one off writes it to the room.
#pragma once

#include <vector>

#include "game/core/grid_area.h"
#include "game/match/networked_scene_object_manager.h"

class ExplosiveBarrel;

class BarrelManager : public AbstractNetworkedSceneObjectManager {
 public:
  static constexpr const char* KEY_BARREL_STATE_A = "bA";
  static constexpr int MaxBarrels = 32;  // of a level: a bit of the property for each

  explicit BarrelManager(GameManager& gameManager)
      : AbstractNetworkedSceneObjectManager(gameManager, {KEY_BARREL_STATE_A}) {}

  void InitRoomState();
  template <class Buffer>
  int GetBarrelsInRange(const Vector3& position, float radius, Buffer& buffer) const {
    return _gridArea.GetElementsNoAlloc(position, radius, buffer);
  }
  void DestroyBarrelWithRange(const Vector3& position, float radius);

  void CollectItemsInScene() override;
  void OnMasterClientSwitched() override;
  void PushNewState() override;

 private:
  void Show() override;
  static GridArea<ExplosiveBarrel*> NewGrid() { return {20, Box{Vector3::Zero, {100, 100, 100}}}; }

  std::vector<ExplosiveBarrel*> _explosiveBarrels;
  GridArea<ExplosiveBarrel*> _gridArea = NewGrid();
};

// The crowns of a level: which of its crown points hold one. The master decides and writes it to the room; of two cars
// at one crown, the first whose request the relay passes on gets it.
#pragma once

#include <vector>

#include "engine/network/network_message_info.h"
#include "engine/object/ref.h"
#include "game/core/grid_area.h"
#include "game/match/networked_scene_object_manager.h"

class Car;
class CoinSpawner;

class CoinManager : public AbstractNetworkedSceneObjectManager, public Referable {
 public:
  static constexpr const char* KEY_COIN_STATE_A = "cA";
  static constexpr const char* KEY_COIN_STATE_B = "cB";
  static constexpr const char* TWEEN_ID = "coinmanager";
  static constexpr int MostCrowns = 64;

  explicit CoinManager(GameManager& gameManager);
  ~CoinManager() override;

  void SpawnInitialCrowns(int group);
  void SpawnNewCoin();               // somewhere free, after some seconds
  void SpawnAndSetGroup(int group);  // a crown on each point of the group
  void RespawnActiveGroup();
  void ClearAll(bool respawn);  // respawn: crowns that are taken from now on are replaced
  void Collect(CoinSpawner& spawner, Car& car);
  void Collected(int spawnerIndex, const NetworkMessageInfo& info);
  void ForgetRequests();  // the relay will not answer any more

  template <class Buffer>
  int GetInRange(const Vector3& position, float radius, Buffer& buffer) const {
    return _gridArea.GetElementsNoAlloc(position, radius, buffer);
  }
  const std::vector<CoinSpawner*>& Spawners() const { return _coinSpawners; }

  void CollectItemsInScene() override;
  void OnMasterClientSwitched() override;
  void PushNewState() override;
  void UpdateState(int index, bool state, bool pushState) override;
  void ApplyStateChange(const Table& changed) override;

 private:
  struct CoinRequest {
    Ref<Car> car;
    int spawnerIndex;
  };
  static GridArea<CoinSpawner*> NewGrid();
  std::vector<int> PointsOfGroup() const;
  void Clear();
  void StopTimers();

  std::vector<CoinSpawner*> _coinSpawners;
  GridArea<CoinSpawner*> _gridArea = NewGrid();
  std::vector<bool> _flagArray = std::vector<bool>(MostCrowns);  // who holds a crown
  std::vector<int> _activeSpawners;                              // who holds one or will soon
  std::vector<CoinRequest> _coinRequests;                        // not yet answered
  int _activeGroup = 0;
  bool _respawn = true;
};

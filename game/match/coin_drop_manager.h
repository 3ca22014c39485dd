// Makes the crowns that destroyed cars drop, and knows those that lie in the arena. Stands beside the game manager,
// with its network view.
#pragma once

#include <vector>

#include "engine/network/network_message_info.h"
#include "engine/object/component.h"
#include "game/core/grid_area.h"
#include "game/match/coin_drop.h"
#include "game/vehicles/ai/bot_scannable.h"

class Car;
class Description;

class CoinDropManager : public Component {
 public:
  static constexpr const char* CROWN_TEMPLATE = "Dropped Crown";
  static constexpr const char* CROWN_LARGE_TEMPLATE = "Dropped Crown Large";
  static constexpr int LARGE_COIN_VALUE = 10;
  static void Describe(Description& d);

  static CoinDropManager* Instance();
  // Asks the master for the crowns of a car with that score. weight: what bots give for them.
  static void SpawnCoin(const Vector3& position, int score, uint8_t weight);
  static void AddCoin(CoinDrop& drop);
  static void Remove(CoinDrop& drop);
  static void Taken(CoinDrop& drop);  // it is nobody's any more: the master destroys it, the others hide it till then
  static void ClearAll();

  template <class Buffer>
  static int GetAllActiveCoinDrops(const Vector3& position, float distance, Buffer& buffer) {
    return Instance() ? Instance()->_gridAreaCoin.GetElementsNoAlloc(position, distance, buffer) : 0;
  }

  void OnMasterClientSwitched();  // this peer has become the master

  void RPCSpawnCoin(const Vector3& position, int score, uint8_t weight, const NetworkMessageInfo& info);

  void OnCreate() override;

 private:
  void Make(const char* templateName, int count, const Vector3& position, uint8_t weight);
  bool IsFull() const;
  bool IsOfWreck(const Vector3& position, int score, const NetworkMessageInfo& info);

  GridArea<IBotScannable*> _gridAreaCoin{10, Box{Vector3::Zero, {100, 100, 100}}};
  std::vector<CoinDrop*> activeCoinDrops;
  std::vector<Ref<CoinDrop>> _taken;  // hidden here, and the master's word is still to come
  std::vector<Ref<Car>> _emptied;     // what others have already dropped the crowns of
};

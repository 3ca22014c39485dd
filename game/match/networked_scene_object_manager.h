// Base of those who keep the state of many like things of a level - crowns, barrels, power-up boxes - as flags in the
// room's properties. Every peer numbers the things alike, by their places.
#pragma once

#include "engine/object/value.h"

class GameManager;

class AbstractNetworkedSceneObjectManager {
 public:
  explicit AbstractNetworkedSceneObjectManager(GameManager& gameManager) : _gameManager(gameManager) {}
  virtual ~AbstractNetworkedSceneObjectManager() = default;

  virtual void CollectItemsInScene() = 0;  // after each level load
  virtual void OnMasterClientSwitched() = 0;
  virtual void PushNewState() = 0;
  virtual void UpdateState(int index, bool state, bool pushState) = 0;
  virtual void ApplyStateChange(const Table& changed) = 0;

 protected:
  GameManager& _gameManager;
  bool _synchronise = true;  // the next state is what was so before: it is shown without effects
};

// Base of those who keep the state of many like things of a level - crowns, barrels, power-up boxes - as flags in the
// room's properties. Every peer numbers the things alike, by their places.
#pragma once

#include "game/match/room_flags.h"

class GameManager;

class AbstractNetworkedSceneObjectManager {
 public:
  AbstractNetworkedSceneObjectManager(GameManager& gameManager, std::vector<std::string> keys)
      : _gameManager(gameManager), _flags(std::move(keys)) {}
  virtual ~AbstractNetworkedSceneObjectManager() = default;

  virtual void CollectItemsInScene() = 0;  // after each level load
  virtual void OnMasterClientSwitched() = 0;
  virtual void PushNewState() = 0;
  virtual void UpdateState(int index, bool state, bool pushState);
  void OnJoinedRoom(const Table& properties);  // whose master is somebody else
  void ApplyStateChange(const Table& changed);
  // Now and then: a change of this peer's may have come to nothing, and no later one has told it so.
  virtual void RepeatChanges() {
    if (_flags.HasChanges()) PushNewState();
  }

 protected:
  virtual void Show() = 0;  // the flags

  GameManager& _gameManager;
  RoomFlags _flags;
  bool _synchronise = true;  // the next state is what was so before: it is shown without effects
};

// For scene components that want to know when a room begins and ends: once with a network view, once without.
#pragma once

#include "engine/object/component.h"

class AbstractNetworkedSceneListener : public Component {
 public:
  virtual void OnJoinedRoom() = 0;  // the level is loaded
  // switchingToSinglePlayer: the match goes on, alone.
  virtual void OnLeftRoom(bool switchingToSinglePlayer) = 0;
};

class AbstractNetworkStateListener : public Component {
 public:
  virtual void OnJoinedRoom() = 0;
  virtual void OnLeftRoom(bool switchingToSinglePlayer) = 0;
};

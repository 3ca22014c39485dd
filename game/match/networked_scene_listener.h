// Base classes for scene components that are notified when a room begins and ends: the first for objects with a network
// view, the second for objects without.
#pragma once

#include "engine/object/component.h"

class AbstractNetworkedSceneListener : public Component {
 public:
  virtual void OnJoinedRoom() = 0;  // the level is loaded
  // switchingToSinglePlayer: the match goes on in single player mode.
  virtual void OnLeftRoom(bool switchingToSinglePlayer) = 0;
};

class AbstractNetworkStateListener : public Component {
 public:
  virtual void OnJoinedRoom() = 0;
  virtual void OnLeftRoom(bool switchingToSinglePlayer) = 0;
};

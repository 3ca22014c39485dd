// Base of an arena's set pieces whose state lives in the room's properties.
#pragma once

#include "engine/object/component.h"
#include "engine/object/value.h"

class AbstractRoomPropertyUpdater : public Component {
 public:
  virtual void OnJoinedRoom() = 0;
  virtual void OnRoomPropertiesChanged(const Table& changed) = 0;
  // switchingToSinglePlayer: the match goes on, alone.
  virtual void OnLeftRoom(bool switchingToSinglePlayer) = 0;
};

// Base of an arena's set pieces whose state lives in the room's properties. Whoever writes a state puts the network
// time beside it, and does, like everybody else, only what comes back from the room: so all peers do the same at the
// same moment, and those who join later catch up.
#pragma once

#include <optional>
#include <string>

#include "engine/object/component.h"
#include "game/core/relay.h"
#include "game/core/space_utils.h"

class AbstractRoomPropertyUpdater : public Component {
 public:
  virtual void OnJoinedRoom() = 0;
  virtual void OnRoomPropertiesChanged(const Table& changed) = 0;  // for who joins: all that there are
  // switchingToSinglePlayer: the match goes on, alone.
  virtual void OnLeftRoom(bool switchingToSinglePlayer) = 0;

 protected:
  // Its number among all of its class: the same on every peer, for it goes by their places.
  template <class T>
  int UidAmong() {
    if (_uid == -1) GenerateUID<T>();
    return _uid;
  }
  template <class T>
  static void GenerateUID() {
    int uid = 0;
    for (T* piece : Utils::SpatialSort<T>()) piece->_uid = uid++;
  }
  // None: it is missing, or of another kind.
  template <class T>
  static std::optional<T> Read(const Table& properties, const std::string& key) {
    const Value* value = properties.Find(key);
    return value && value->Is<T>() ? std::optional<T>(value->As<T>()) : std::nullopt;
  }

  int _uid = -1;  // -1: not numbered yet
};

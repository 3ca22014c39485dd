// Base of an arena's set pieces whose state lives in the room's properties. A peer writes a new state together with the
// network time, and like all others acts only when the room sends it back: so all peers do the same at the same moment,
// and players who join later catch up.
#pragma once

#include <optional>
#include <string>

#include "engine/object/component.h"
#include "game/core/relay.h"
#include "game/core/space_utils.h"

class AbstractRoomPropertyUpdater : public Component {
 public:
  virtual void OnJoinedRoom() = 0;
  virtual void OnRoomPropertiesChanged(const Table& changed) = 0;  // when joining: all properties
  // switchingToSinglePlayer: the match goes on offline.
  virtual void OnLeftRoom(bool switchingToSinglePlayer) = 0;

 protected:
  // Index among all components of this class, the same on every peer, as they are sorted by position.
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
  // Empty if the property is missing or has another type.
  template <class T>
  static std::optional<T> Read(const Table& properties, const std::string& key) {
    const Value* value = properties.Find(key);
    return value && value->Is<T>() ? std::optional<T>(value->As<T>()) : std::nullopt;
  }

  int _uid = -1;  // -1: not numbered yet
};

// A peer's copy of its room and of the players in it. Kept up to date by the RelayClient of the App.
#pragma once

#include <string>

#include "engine/object/ref.h"
#include "engine/object/value.h"

class NetworkPlayer final : public Referable {
 public:
  int Number() const { return _number; }  // from 1, in the order of joining; never used twice in a room
  const std::string& UserId() const { return _userId; }
  const std::string& NickName() const { return _nickName; }
  const Table& Properties() const { return _properties; }
  bool IsActive() const { return _active; }  // false once it has left; it still owns its views then
  bool IsLocal() const { return _local; }

 private:
  friend class RelayClient;
  int _number = 0;
  std::string _userId, _nickName;
  Table _properties;
  bool _active = true, _local = false;
};

struct NetworkRoom {
  std::string name;
  int playerCount = 0;
  int mostPlayers = 0;  // 0: as many as the relay lets in
  bool isVisible = true;
  bool isOpen = true;
  Table properties;
};

struct RoomOptions {
  uint8_t mostPlayers = 0;  // 0: as many as the relay lets in
  bool isVisible = true;
  Table properties;
  std::vector<Table::Key> listedKeys;   // of the properties that random joins can filter by
  std::vector<Table::Key> mastersKeys;  // of those that only the master client may write
};

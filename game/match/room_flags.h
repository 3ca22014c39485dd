// Flags that all peers of a room share, stored as one property for each 32 flags. Writes are compare-and-swap: they
// succeed only if the room still holds the values that this peer received last. Otherwise the newer values arrive
// first, and this peer writes its changes again on top of them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

class Table;

class RoomFlags {
 public:
  explicit RoomFlags(std::vector<std::string> keys) : _keys(std::move(keys)) {}
  int Count() const { return 32 * static_cast<int>(_keys.size()); }

  bool operator[](int index) const { return _flags >> index & 1; }  // with this peer's own changes
  // True if the flag is set in the room, in the relay's order, and this peer has not cleared it since.
  bool Stands(int index) const { return (_told & _flags) >> index & 1; }
  void Set(int index, bool flag);
  void Clear();
  bool AreInRoom() const;                            // false if the first master left before it wrote them
  bool HasChanges() const { return _changed != 0; }  // that the room has not confirmed
  void Write() const;
  void WriteAll() const;           // without comparing, for a new room
  bool Follow(const Table& room);  // returns false if the table lacks them
  void ForgetAdditions();
  void ForgetChanges();
  void Forget() { _flags = _told = _changed = 0; }

 private:
  Table ToTable(uint64_t flags) const;

  std::vector<std::string> _keys;
  uint64_t _flags = 0;
  uint64_t _told = 0;     // last received from the room
  uint64_t _changed = 0;  // by this peer, and not confirmed yet
};

// Flags that all peers of a room share, in one of its properties for each 32. Whoever changes one writes all; so that
// nobody undoes what another peer has just written, a write counts only while the room still holds what its writer has
// heard last. Else that other word comes in first, and the own changes are written again on top of it.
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
  // In the order in which the relay tells all peers: it is set, and this peer has not taken it away since.
  bool Stands(int index) const { return (_told & _flags) >> index & 1; }
  void Set(int index, bool flag);
  void Clear();
  bool AreInRoom() const;                            // else its first master has left too early
  bool HasChanges() const { return _changed != 0; }  // that the room has not confirmed
  void Write() const;
  void WriteAll() const;           // whatever the room holds: for its beginning
  bool Follow(const Table& room);  // false: the table does not tell of them
  void ForgetAdditions();
  void ForgetChanges();
  void Forget() { _flags = _told = _changed = 0; }

 private:
  Table ToTable(uint64_t flags) const;

  std::vector<std::string> _keys;
  uint64_t _flags = 0;
  uint64_t _told = 0;     // as the room has told last
  uint64_t _changed = 0;  // by this peer; the room may yet tell of an earlier change
};

// Local writes to room properties that the relay has not confirmed. The late report of an older write must not undo a
// newer one, neither in the room nor for listeners.
#pragma once

#include <vector>

#include "engine/object/value.h"

class PendingWrites {
 public:
  // A write of this peer. The room shows it at once.
  void Write(const Table& written, Table& room);
  // The relay confirms a write of this peer, with the values that its keys have now. They differ from the written ones
  // if the write was refused. Returns the newest value of each key.
  Table Confirm(const Table& held, Table& room);
  // A write of another peer. Keys with pending writes keep their local values, as those writes reach the relay later
  // and win.
  void Merge(const Table& written, Table& room) const;
  void Clear() { _keys.clear(); }

 private:
  struct Key {
    Table::Key key;
    Value newest;
    int onTheirWay = 0;
  };
  const Key* Find(const Table::Key& key) const;

  std::vector<Key> _keys;
};

// What a peer has written into the properties of its room and not yet heard of from the relay. The late report of an
// older write must not undo a newer one, neither in the room nor in the eyes of whoever gets the report.
#pragma once

#include <vector>

#include "engine/object/value.h"

class PendingWrites {
 public:
  // This peer has written: the room shows it at once.
  void Write(const Table& written, Table& room);
  // The relay reports a write of this peer, with what now holds under its keys: other than written, if it was refused.
  // Answers with the newest value of each key.
  Table Confirm(const Table& held, Table& room);
  // The relay reports a write of another peer. Where a write of this peer is still on its way, it will come later and
  // win: the room goes on showing it.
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

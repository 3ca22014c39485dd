#include "engine/network/pending_writes.h"

const PendingWrites::Key* PendingWrites::Find(const Table::Key& key) const {
  for (const Key& one : _keys) {
    if (one.key == key) return &one;
  }
  return nullptr;
}

void PendingWrites::Write(const Table& written, Table& room) {
  for (const Table::Entry& entry : written) {
    auto* key = const_cast<Key*>(Find(entry.key));
    if (!key) key = &_keys.emplace_back(Key{entry.key, {}, 0});
    key->newest = entry.value;
    ++key->onTheirWay;
  }
  room.Merge(written);
}

Table PendingWrites::Confirm(const Table& held, Table& room) {
  Table report;
  for (const Table::Entry& entry : held) {
    auto* key = const_cast<Key*>(Find(entry.key));
    const bool isLast = !key || --key->onTheirWay == 0;
    report.Set(entry.key, isLast ? entry.value : key->newest);
    if (!isLast) continue;
    room.Set(entry.key, entry.value);
    if (key) _keys.erase(_keys.begin() + (key - _keys.data()));
  }
  return report;
}

void PendingWrites::Merge(const Table& written, Table& room) const {
  for (const Table::Entry& entry : written) {
    if (!Find(entry.key)) room.Set(entry.key, entry.value);
  }
}

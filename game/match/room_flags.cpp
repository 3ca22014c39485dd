#include "game/match/room_flags.h"

#include "engine/network/relay_client.h"
#include "engine/object/app.h"

void RoomFlags::Set(int index, bool flag) {
  const uint64_t bit = uint64_t{1} << index;
  _flags = flag ? _flags | bit : _flags & ~bit;
  _changed |= bit;
}

void RoomFlags::Clear() {
  for (int i = 0; i < Count(); ++i) Set(i, false);
}

void RoomFlags::ForgetAdditions() {
  _flags &= _told;
  _changed = _flags ^ _told;
}

void RoomFlags::ForgetChanges() {
  _flags = _told;
  _changed = 0;
}

Table RoomFlags::ToTable(uint64_t flags) const {
  Table table;
  for (size_t i = 0; i < _keys.size(); ++i) table.Set(_keys[i], static_cast<int>(flags >> (32 * i)));
  return table;
}

bool RoomFlags::AreInRoom() const {
  const NetworkRoom* room = App::Current().Part<RelayClient>().Room();
  return room && room->properties.Has(_keys[0]);
}

void RoomFlags::Write() const {
  auto& client = App::Current().Part<RelayClient>();
  if (!client.Room()) return;
  Table expected = ToTable(_told);
  for (auto& key : _keys) {  // newer than _told after WriteAll
    if (const Value* word = client.Room()->properties.Find(key)) expected.Set(key, *word);
  }
  client.SetProperties(ToTable(_flags), expected);
}

void RoomFlags::WriteAll() const {
  auto& client = App::Current().Part<RelayClient>();
  if (client.Room()) client.SetProperties(ToTable(_flags));
}

bool RoomFlags::Follow(const Table& room) {
  uint64_t told = 0;
  for (size_t i = 0; i < _keys.size(); ++i) {
    const Value* word = room.Find(_keys[i]);
    if (!word || !word->Is<int>()) return false;
    told |= uint64_t{static_cast<uint32_t>(word->As<int>())} << (32 * i);
  }
  _told = told;
  _changed &= _flags ^ _told;
  _flags = _told ^ _changed;
  return true;
}

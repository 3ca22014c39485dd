#include "game/match/pickup_manager.h"

#include <algorithm>

#include "engine/network/relay_client.h"
#include "game/core/utils.h"
#include "game/vehicles/car.h"

void PickupFlags::Push() const {
  auto& client = App::Current().Part<RelayClient>();
  if (!client.Room() || !client.IsMaster()) return;
  const std::vector<int> words = Utils::IntFromFlagArray(_flags, 2);
  client.SetProperties(Table{{_keys[0], words[0]}, {_keys[1], words[1]}});
}

bool PickupFlags::Read(const Table& changed) {
  if (!changed.Has(_keys[0]) || !changed.Has(_keys[1])) return false;
  const uint32_t words[] = {static_cast<uint32_t>(changed.Get<int>(_keys[0])),
                            static_cast<uint32_t>(changed.Get<int>(_keys[1]))};
  for (int i = 0; i < Count; ++i) _flags[i] = words[i / 32] >> (i % 32) & 1;
  return true;
}

Car* PickupClaims::Settle(int place, const NetworkMessageInfo& info) {
  const auto claim = std::find_if(_claims.begin(), _claims.end(), [&](const Claim& one) { return one.place == place; });
  if (claim == _claims.end()) return nullptr;
  const Ref<Car> car = claim->car;
  _claims.erase(claim);
  return info.sender->IsLocal() ? car.Get() : nullptr;
}

std::vector<int> PickupClaims::Forget() {
  std::vector<int> places;
  for (const Claim& claim : std::exchange(_claims, {})) places.push_back(claim.place);
  return places;
}

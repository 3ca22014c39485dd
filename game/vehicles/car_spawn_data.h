// Creation data of a car, sent to every peer and read from the car's network view.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/object/value.h"

class NetworkView;

struct CarSpawnData {
  std::optional<int64_t> info;          // packed by PlayerPersistentState::GetPlayerInfo; empty: it joins no match
  bool autoPlay = false;                // a player's car that drives at random, for trials
  std::optional<std::string> name;      // a bot's name, or a player's id in the social network, if any
  std::optional<std::string> nickName;  // a player's name, also for peers that join after the player has left

  static CarSpawnData Of(const NetworkView& view);
  Value::Array Packed() const;
};

// With what a car is created: every peer is told it, and reads it from the car's network view.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/object/value.h"

class NetworkView;

struct CarSpawnData {
  std::optional<int64_t> info;          // as PlayerPersistentState::GetPlayerInfo packs it; none: it joins no match
  bool autoPlay = false;                // a player's car that drives at random, for trials
  std::optional<std::string> name;      // of a bot; of a player the id in the social network, when there is one
  std::optional<std::string> nickName;  // of a player: also for who comes when only his car is left

  static CarSpawnData Of(const NetworkView& view);
  Value::Array Packed() const;
};

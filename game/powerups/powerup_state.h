// State of a held power-up.
#pragma once

#include "engine/object/enum.h"

enum class PowerupState : uint8_t { Ready, Active, Reactivated, Disabled, None };  // None: nothing is held
inline const EnumMembers& MembersOf(PowerupState) {
  static const EnumMembers members{{"Ready", 0}, {"Active", 1}, {"Reactivated", 2}, {"Disabled", 3}, {"None", 4}};
  return members;
}

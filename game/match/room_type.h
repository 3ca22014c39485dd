// The kinds of rooms.
#pragma once

#include "engine/object/enum.h"

enum class RoomType { IOStyle = 0, PrivateGame = 1, None = 2 };

inline const EnumMembers& MembersOf(RoomType) {
  static const EnumMembers members{{"IOStyle", 0}, {"PrivateGame", 1}, {"None", 2}};
  return members;
}

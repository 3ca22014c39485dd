// Triggers of the menu's state machine.
#pragma once

#include "engine/object/enum.h"

enum class MenuTrigger {
  Go = 0,
  GoTutorialMenu = 1,
  GoMain = 2,
  GoGacha = 3,
  GoTutorial = 4,
  Connected = 5,
  Disconnected = 6
};
inline const EnumMembers& MembersOf(MenuTrigger) {
  static const EnumMembers members{{"Go", 0},         {"GoTutorialMenu", 1}, {"GoMain", 2},      {"GoGacha", 3},
                                   {"GoTutorial", 4}, {"Connected", 5},      {"Disconnected", 6}};
  return members;
}

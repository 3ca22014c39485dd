// What developers' tools switch on and off, and the rest of the game reads. A plain start shows none of it.
#pragma once

#include "engine/object/app.h"

struct DeveloperSwitches {
  static inline PerApp<bool> autoPlay{false};     // menu, match and end screen go on by themselves
  static inline PerApp<bool> debugStats{false};   // the developers' panel, figures over a match
  static inline PerApp<bool> randomLevels{true};  // another arena after each match
  // So many times the home page presses Play as it opens: for programs and tests that want to see matches.
  static inline PerApp<int> playPresses{0};
  static constexpr int Always = 1 << 30;
};

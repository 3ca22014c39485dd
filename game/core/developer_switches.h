// Switches that developers' tools set and the rest of the game reads. All are off in a normal start.
#pragma once

#include "engine/object/app.h"

struct DeveloperSwitches {
  static inline PerApp<bool> autoPlay{false};     // menu, match and end screen go on by themselves
  static inline PerApp<bool> debugStats{false};   // the developers' panel, figures over a match
  static inline PerApp<bool> randomLevels{true};  // another arena after each match
  // Number of times that the home page presses Play when it opens, for programs and tests that need matches.
  static inline PerApp<int> playPresses{0};
  static constexpr int Always = 1 << 30;
};

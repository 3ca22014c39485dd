// For tests that want matches: the home page presses Play by itself, now and after each life.
#pragma once

#include "engine/object/app.h"
#include "game/core/developer_switches.h"

inline App& PressPlay(App& app) {
  App::Scope scope(app);
  DeveloperSwitches::playPresses = DeveloperSwitches::Always;
  return app;
}

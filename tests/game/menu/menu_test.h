// The root of all screens, without a scene. Tests read what a view would show with SeenValue, and call what a button
// would call.
#pragma once

#include "engine/device/preferences.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/player_persistent_state.h"
#include "tests/support/app_test.h"
#include "tests/support/seen_value.h"

class MenuTest : public AppTest {
 protected:
  using AppTest::AppTest;
  PlayerPersistentState& State() { return PlayerPersistentState::Load(); }
  // Runs the check in a game that starts after this one was killed at this moment.
  template <class F>
  void AfterKill(F check) {
    const Preferences& now = app.Part<Preferences>();
    App next;
    App::Scope scope(next);
    next.Part<Preferences>().SetText("PLAYER_STATE", now.GetText("PLAYER_STATE"));
    next.Part<Preferences>().SetInt("PLAYER_STATE_VERSION", now.GetInt("PLAYER_STATE_VERSION"));
    check();
  }
  UIMainMenuBinding& root = Make<UIMainMenuBinding>();
};

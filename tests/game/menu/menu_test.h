// The root of all screens, without a scene: what a view would show is seen by SeenValue, what a button would call is
// called.
#pragma once

#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/player_persistent_state.h"
#include "tests/support/app_test.h"
#include "tests/support/seen_value.h"

class MenuTest : public AppTest {
 protected:
  using AppTest::AppTest;
  PlayerPersistentState& State() { return PlayerPersistentState::Load(); }
  UIMainMenuBinding& root = Make<UIMainMenuBinding>();
};

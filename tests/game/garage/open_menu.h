// Starts the game with a saved player state, and opens the menu. It may be destroyed at any moment; opening the same
// folder again continues with the saved state.
//
//   OpenMenu game(R"({ "completeTutorial": true, "coins": 500 })");
//   game.root->MainScrollView->GoGacha();
//   game.Pass(1);
#pragma once

#include <memory>

#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/player_persistent_state.h"
#include "tests/support/app_test.h"

class OpenMenu {
 public:
  explicit OpenMenu(const std::string& state, const std::string& folder = "");
  void Pass(double seconds);
  PlayerPersistentState& State() { return PlayerPersistentState::Load(); }

  App app;
  App::Scope scope{app};
  Ref<UIMainMenuBinding> root;
};

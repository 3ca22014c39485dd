// The game from its start to the menu, by a player of whom a state is saved. It may end at any moment: whoever opens
// the same folder again goes on with what was saved.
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

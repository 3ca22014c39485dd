// For tests that need matches: the home page presses Play by itself, at the start and after each life.
#pragma once

#include <optional>
#include <string>

#include "engine/object/app.h"
#include "game/core/developer_switches.h"
#include "game/hud/ui_game.h"
#include "game/match/game_manager.h"
#include "game/menu/ui_main_menu_binding.h"
#include "tests/support/seen_value.h"

inline App& PressPlay(App& app) {
  App::Scope scope(app);
  DeveloperSwitches::playPresses = DeveloperSwitches::Always;
  return app;
}

// The way into a match in the current App. Call IsOver in each frame: it also collects the messages to the player.
class Beginning {
 public:
  bool IsOver() {
    GameManager* manager = GameManager::Instance();
    if (manager && manager->UI() && !_messages) _messages.emplace(manager->UI()->Game->TextMessages);
    return manager && manager->CurrentPlayerCar();
  }
  const std::string& Messages() const { return _messages->value; }

 private:
  std::optional<SeenValue<std::string>> _messages;
};

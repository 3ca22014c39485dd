#include "apps/play/whole_round.h"

#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "game/core/developer_switches.h"
#include "game/hud/ui_end_screen.h"
#include "game/hud/ui_game.h"
#include "game/match/game_manager.h"
#include "game/menu/ui_main_menu_binding.h"

constexpr double Longest = 240;     // seconds
constexpr double LifeSeconds = 10;  // then the player gives up

WholeRound::WholeRound(App& app, int people) : _app(app), _people(people) {
  DeveloperSwitches::autoPlay = true;
  app.At(Phase::Sending, [this] { Look(); });
}

void WholeRound::Look() {
  GameManager* manager = GameManager::Instance();
  if (manager && manager->UI() && HasCome(*manager)) {
    const char* names[] = {"home page", "life", "end of the life", "home page again"};
    _app.log.Info("Round: " + std::string(names[static_cast<int>(_next)]));
    _next = static_cast<Stage>(static_cast<int>(_next) + 1);
  }
  if (_app.clock.RealNow() > Longest) _app.log.Error("Round: it takes too long");
  if (IsPlayed() || _app.clock.RealNow() > Longest) _app.Quit();
}

bool WholeRound::HasCome(GameManager& manager) {
  UIMainMenuBinding& ui = *manager.UI();
  const double now = _app.clock.RealNow();
  switch (_next) {
    case Stage::Home:
    case Stage::HomeAgain:
      return ui.StateMachine().IsIn(MenuState::MainScrollView);
    case Stage::Life:
      _lifeBegan = now;
      return manager.IsPlayerInGame() && static_cast<int>(_app.Part<RelayClient>().Players().size()) >= _people;
    case Stage::End:
      if (now > _lifeBegan + LifeSeconds) manager.DestroyPlayerCar();
      return ui.Game->EndScreen->Visible();
    case Stage::Done:
      break;
  }
  return false;
}

#include "game/hud/ui_pause_menu.h"

#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "game/core/frame_task_runner.h"
#include "game/hud/ui_game.h"
#include "game/match/game_manager.h"
#include "game/match/private_match/game_manager_runner_private_match.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIPauseMenu, UIAbstractContext, VisibleFoldout, VisibleControlToggle, VisiblePowerupButton,
         VisibleTextSelfDestruct, OnPausePressed, OnFlipControlPressed, OnSelfDestructPressed, Close)

void UIPauseMenu::OnPausePressed() { SetOpen(!VisibleFoldout.Last()); }

void UIPauseMenu::Close() {
  if (VisibleFoldout.Last()) SetOpen(false);
}

void UIPauseMenu::OnVisibilityChanged(bool visible) {
  if (!visible) Close();
}

void UIPauseMenu::SetOpen(bool open) {
  VisibleFoldout = open;
  if (open) {
    VisibleControlToggle = PlayerState().rightHandButtons;
    ParentBinding().Game->SetVisibleSteering(true);
    RefreshDummyPowerupButton();
  }
  onPausedPressed(open);
  const Callback<> back(this, &UIPauseMenu::OnPausePressed);
  open ? ParentBinding().PushBackButtonAction(back) : ParentBinding().PopBackButtonAction(back);
}

void UIPauseMenu::OnFlipControlPressed() {
  PlayerPersistentState& state = PlayerState();
  state.rightHandButtons = !state.rightHandButtons;
  VisibleControlToggle = state.rightHandButtons;
  ParentBinding().Game->VisibleRightHandedPowerup = state.rightHandButtons;
  RefreshDummyPowerupButton();
}

void UIPauseMenu::RefreshDummyPowerupButton() {
  const PlayerPersistentState& state = PlayerState();
  const int place = (state.rightHandButtons ? 1 : 3) + (state.buttonControls ? 0 : 1);
  VisiblePowerupButton = ParentBinding().Game->VisiblePowerUpButton.Last() ? 0 : place;
}

void UIPauseMenu::OnSelfDestructPressed() {
  GameManager& manager = *ParentBinding().GameManager;
  if (manager.IsPrivateMatch()) {
    FrameTaskRunner::RunOnce(HandOverAndDestroy(), this);
  } else {
    manager.DestroyPlayerCar();
  }
  onPausedPressed(false);
}

// Hands the master role to another peer before the player leaves, since a match needs a master.
Routine UIPauseMenu::HandOverAndDestroy() {
  constexpr double Longest = 0.5;  // seconds
  const App& app = App::Current();
  const RelayClient& client = App::Current().Part<RelayClient>();
  GameManager& manager = *ParentBinding().GameManager;
  if (client.IsMaster() && client.Players().size() >= 2) {
    manager.SetMasterClientToNextPlayer();
    const double end = app.clock.Now() + Longest;
    while (client.IsMaster() && app.clock.Now() <= end) co_await EndOfFrame();
  }
  if (manager.CurrentPlayerCar()) {
    manager.DestroyPlayerCar();
  } else if (auto* match = dynamic_cast<GameManagerRunnerPrivateMatch*>(&manager.SceneRunner())) {
    match->LeaveToMainMenu(false);  // the player is waiting for the next match
  }
}

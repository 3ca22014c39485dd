#include "game/hud/ui_game.h"

#include "engine/object/app.h"
#include "game/core/utils.h"
#include "game/effects/audio_manager.h"
#include "game/hud/ui_end_screen.h"
#include "game/hud/ui_game_private_match.h"
#include "game/hud/ui_hidden_vehicle_unlock.h"
#include "game/hud/ui_pause_menu.h"
#include "game/hud/ui_score_board.h"
#include "game/match/connection_monitor.h"
#include "game/match/game_manager.h"
#include "game/match/tutorial/tutorial_manager_runner.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIConnectionNotification, UIContext, Visible, BadConnectionVisible, ForceLeaveVisible, ResumeHealthyVisible)
BINDABLE(UIGame, UIAbstractContext, VisibleSteeringGame, VisibleSteeringTutorial, VisibleIcon, _VisiblePowerUpButton,
         _VisiblePowerUpState, VisiblePowerUpIcon, VisiblePlayPrompt, VisibleSteerControls, VisibleRightHandedPowerup,
         OnLeftButtonPressed, OnRightButtonPressed, OnPowerUpPressed, TextMessages, VisibleControlsNotification,
         VisiblePingIndicator, ColorPingIndicator, ConnectionNotification, EndScreen, HiddenVehicleUnlock, PauseMenu,
         ScoreBoard, PrivateMatch)

using States = UIMainMenuBinding::States;

UIGame::UIGame(UIMainMenuBinding& binding)
    : UIAbstractContext(binding),
      EndScreen(std::make_unique<UIEndScreen>(binding)),
      HiddenVehicleUnlock(std::make_unique<UIHiddenVehicleUnlock>(binding)),
      PauseMenu(std::make_unique<UIPauseMenu>(binding)),
      ScoreBoard(std::make_unique<UIScoreBoard>(binding)),
      PrivateMatch(std::make_unique<UIGamePrivateMatch>(binding)) {
  binding.StateMachine()
      .Configure(States::Game)
      .SubstateOf(States::Connected)
      .Permit(MenuTrigger::GoMain, States::MainScrollView)
      .Permit(MenuTrigger::GoGacha, States::MainScrollView)
      .OnEntry([this] { Init(); })
      .OnExit([this] { OnGoMainMenu(); });
}
UIGame::~UIGame() = default;

void UIConnectionNotification::ShowConnectionStatus(ConnectionStatus status) {
  Visible = true;
  BadConnectionVisible = status == ConnectionStatus::Bad;
  ResumeHealthyVisible = status == ConnectionStatus::Healthy;
  ForceLeaveVisible = status == ConnectionStatus::ForceLeave;
}

void UIGame::Init() {
  VisibleControlsNotification = false;
  SetVisible(true);
  EndScreen->SetVisible(false);
  SetVisiblePowerUpButton(false);
  ConnectionNotification.Visible = false;
  if (auto audio = AudioManager::Instance()) audio->HideMenu();
  PauseMenu->VisibleFoldout = false;
  VisibleRightHandedPowerup = PlayerState().rightHandButtons;
  ParentBinding().VisibleFade = false;
}

void UIGame::OnGoMainMenu() {
  SetVisible(false);
  EndScreen->SetVisible(false);
  ConnectionNotification.Visible = false;
  if (auto audio = AudioManager::Instance()) audio->StopAllGameplaySounds();
}

// ---- The controls.

void UIGame::SetVisibleSteering(bool visible) {
  if (std::exchange(_visibleSteering, visible) == visible) return;
  GameManager* manager = ParentBinding().GameManager;
  const bool isTutorial = manager && dynamic_cast<TutorialManagerRunner*>(&manager->SceneRunner());
  (isTutorial ? VisibleSteeringTutorial : VisibleSteeringGame) = visible;
}

void UIGame::SetVisiblePowerUpButton(bool visible) {
  _VisiblePowerUpButton = visible;
  _visiblePowerupButton = visible;
}

void UIGame::SetVisiblePowerUpState(int state) {
  VisibleIcon = state == 0;
  _VisiblePowerUpState = state;
}

void UIGame::OnLeftButtonPressed(bool isDown) { ParentBinding().onLeftButtonPressed(isDown); }
void UIGame::OnRightButtonPressed(bool isDown) { ParentBinding().onRightButtonPressed(isDown); }
void UIGame::OnPowerUpPressed() { ParentBinding().onPowerUpPressed(); }

// ---- News.

void UIGame::AddMessage(const std::string& message) {
  constexpr size_t MostKept = 5;
  _messages.push_back(message);
  std::string text;
  for (const std::string& line : _messages) text += line + "\n";
  TextMessages = text;
  if (_messages.size() > MostKept) _messages.pop_front();
}

void UIGame::ShowForceLeave() {
  ConnectionNotification.ShowConnectionStatus(ConnectionStatus::ForceLeave);
  Utils::RunDelayedAction(this, Callback<>(this, [this] { ConnectionNotification.Visible = false; }), 2);
}

void UIGame::ShowControlsNotification() {
  if (_visibleSteering) return;  // one lesson after the other
  if (std::exchange(_isShowingControlsNotification, true)) return;
  VisibleControlsNotification = true;
  auto hide = [this] { VisibleControlsNotification = _isShowingControlsNotification = false; };
  Utils::RunDelayedAction(this, Callback<>(this, hide), 4);
}

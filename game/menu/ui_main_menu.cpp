#include "game/menu/ui_main_menu.h"

#include "engine/network/relay_client.h"
#include "game/match/connection_monitor.h"
#include "game/match/game_manager.h"
#include "game/match/io_style_room.h"
#include "game/match/network_settings.h"
#include "game/match/scene_library.h"
#include "game/menu/ui_main_menu_binding.h"

void UIMainMenu::OnPlayPressed() {
  GameManager& manager = *_root.GameManager;
  manager.SetCurrentGameRoom(RoomType::IOStyle);
  if (manager.CurrentGameRoom().InJoiningRoom()) return;
  UIMainMenuBinding::lastMatchInfo->mapName = SceneLibrary::GetLevelName();
  _root.VisibleConnecting = true;
  ChooseConnection();
  manager.FacebookFollowID.clear();
  GameRoom& room = manager.CurrentGameRoom();
  room.onJoinRoomFinished = Callback<bool, int>(this, &UIMainMenu::OnJoinRoomFinished);
  static_cast<IOStyleRoom&>(room).TryJoinRoom(true);
}

void UIMainMenu::ChooseConnection() {
  GameManager& manager = *_root.GameManager;
  RelayClient& client = App::Current().Part<RelayClient>();
  if (manager.NumberOfForceToSwitchToSinglePlayer() > 2 && !manager.resetConnectionCounter) {
    _root.ToggleSinglePlayerMode(true);
  } else if (!client.Offline() && !client.IsConnected()) {
    manager.ConnectToNetworkServer();
  } else if (auto settings = NetworkSettings::Instance();
             !client.Offline() && manager.ConnectionMonitor()->GetAveragePing(settings->AveragePingSampleTime()) >
                                      settings->SinglerPlayerPingThresholdInMenu()) {
    _root.ToggleSinglePlayerMode(true);
    manager.SetNumberOfForceToSwitchToSinglePlayer(manager.NumberOfForceToSwitchToSinglePlayer() + 1);
  }
}

void UIMainMenu::OnJoinRoomFinished(bool success, int) {
  if (success) _root.StateMachine().Fire(MenuTrigger::Go);
  _root.VisibleConnecting = false;
}

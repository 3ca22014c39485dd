#include "game/menu/private_match/ui_private_match_context.h"

#include <algorithm>
#include <cctype>
#include <string_view>

#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "game/core/string_library.h"
#include "game/effects/audio_manager.h"
#include "game/effects/music_manager.h"
#include "game/hud/ui_game.h"
#include "game/hud/ui_game_private_match.h"
#include "game/library/skin_library.h"
#include "game/match/game_manager.h"
#include "game/match/private_match/private_game_room.h"
#include "game/menu/ui_main_menu.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_main_scroll_view.h"
#include "game/profile/player_persistent_state.h"

RelayClient& UIPrivateMatchContext::Client() { return App::Current().Part<RelayClient>(); }
Ref<PrivateGameRoom> UIPrivateMatchContext::GameRoom() { return PrivateGameRoom::Current(); }

std::string UIPrivateMatchContext::ShownCode() {
  std::string code = GameRoom() ? GameRoom()->RoomCode() : "";
  const std::string_view prefix = PrivateMatchSettings::PRIVATE_MATCH_CODE_PREFIX;
  if (code.starts_with(prefix)) code.erase(0, prefix.size());
  std::ranges::transform(code, code.begin(), [](unsigned char letter) { return std::tolower(letter); });
  return code;
}

bool UIPrivateMatchContext::IsLineReady() {
  return !Client().Offline() && Client().GetDetail() == RelayClient::Detail::ConnectedToMaster;
}

Routine UIPrivateMatchContext::WaitForLine(double seconds) {
  constexpr double BetweenTries = 0.1;
  GameManager& manager = *ParentBinding().GameManager;
  manager.AutoReconnect = true;  // the player may have chosen to play offline before
  manager.SetNumberOfForceToSwitchToSinglePlayer(0);
  const Clock& clock = App::Current().clock;
  const double end = clock.RealNow() + seconds;
  while (!IsLineReady() && clock.RealNow() < end) {
    if (Client().Offline()) {
      ParentBinding().ToggleSinglePlayerMode(false);
    } else if (Client().GetState() == RelayClient::State::Disconnected) {
      manager.ConnectToNetworkServer();
    } else if (Client().GetDetail() == RelayClient::Detail::Joined) {
      Client().Leave();  // that of the last match
    }
    co_await RealSeconds(BetweenTries);
  }
}

void UIPrivateMatchContext::EnterPrivateRoom(const std::string& code) {
  UIMainMenuBinding& root = ParentBinding();
  root.MainScrollView->MainMenu->UpdatePlayerNickName();
  root.GameManager->SetCurrentGameRoom(RoomType::PrivateGame);
  root.Game->PrivateMatch->lastRoomCode = code;
  root.Game->PrivateMatch->Init();
}

std::string UIPrivateMatchContext::OwnVehicle() const { return PlayerState().selectedVehicle; }

uint8_t UIPrivateMatchContext::OwnSkin() const {
  const OwnedVehicle* vehicle = PlayerState().GetOwnedVehicle(OwnVehicle());
  return vehicle ? vehicle->skin : static_cast<uint8_t>(SkinLibrary::GetDefaultSkin().ID());
}

std::string UIPrivateMatchContext::ModeText(PrivateMatchSettings::GameModes mode) {
  const std::string key = PrivateMatchSettings::Instance()->gameModeLocBase;
  return StringLibrary::GetString(key + std::to_string(static_cast<int>(mode)));
}

std::string UIPrivateMatchContext::GoalText(PrivateMatchSettings::GameModes mode, int goal) {
  const Ref<PrivateMatchSettings> settings = PrivateMatchSettings::Instance();
  const bool isCrownMode = mode == PrivateMatchSettings::GameModes::CrownMode;
  const std::string one = isCrownMode ? settings->crownLocFormatterID : settings->killLocFormatterID;
  const std::string more = isCrownMode ? settings->crownLocFormatterPluralID : settings->killLocFormatterPluralID;
  return StringLibrary::FormatString(goal == 1 ? one : more, goal);
}

std::string UIPrivateMatchContext::TimeText(int minutes) {
  const Ref<PrivateMatchSettings> settings = PrivateMatchSettings::Instance();
  const std::string one = settings->matchTimeLocFormatterID, more = settings->matchTimeLocFormatterPluralID;
  return StringLibrary::FormatString(minutes == 1 ? one : more, minutes);
}

void UIPrivateMatchContext::GoHome(const std::string& reason) {
  UIMainMenuBinding& root = ParentBinding();
  GameManager& manager = *root.GameManager;
  root.VisibleJoining = false;
  const Ref<AudioManager> audio = AudioManager::Instance();
  if (!audio->musicManager || audio->musicManager->CurrentClip() != MusicClip::MenuLoop) audio->PlayMusicMenu();
  root.MainScrollView->SetNeedRefreshAdaptableSection(true);
  if (root.StateMachine().IsIn(MenuState::Game)) {
    manager.ReturnToMainMenu(MenuTrigger::GoMain);
  } else {
    root.VisibleFade = false;  // cleared on entering the menu, which the player has never left
  }
  manager.SetCurrentGameRoom(RoomType::IOStyle);
  root.MainScrollView->MainMenu->StartNetworkStateScanner();
  if (!reason.empty()) Say(StringLibrary::GetString(reason));  // last, so that the back key closes it first
}

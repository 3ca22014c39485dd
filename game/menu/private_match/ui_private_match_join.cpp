#include "game/menu/private_match/ui_private_match_join.h"

#include <algorithm>
#include <cctype>

#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "game/core/frame_task_runner.h"
#include "game/core/string_library.h"
#include "game/core/utils.h"
#include "game/match/game_manager.h"
#include "game/match/network_settings.h"
#include "game/match/private_match/private_game_room.h"
#include "game/menu/private_match/ui_main_lobby.h"
#include "game/menu/ui_main_menu.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_main_scroll_view.h"
#include "game/menu/ui_network_status.h"
#include "game/profile/analytics_tracker_new.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIPrivateMatchJoin, UIAbstractContext, InputCode, OnJoinPressed, OnCodeEntered, SetEmptyCode, OnClosePressed)

void UIPrivateMatchJoin::SetEmptyCode() {
  if (!InputCode.GetValue().empty()) return;
  InputCode = Utils::ConvertVersionAndRegion(Utils::CurrentNetworkRegionCode(), CodeVersion);
}

void UIPrivateMatchJoin::OnJoinPressed() {
  std::string code = InputCode.GetValue();
  std::ranges::transform(code, code.begin(), [](unsigned char letter) { return std::toupper(letter); });
  if (!code.empty()) Join(code);
}

void UIPrivateMatchJoin::OnCodeEntered(std::string code) {
  if (!code.empty()) OnJoinPressed();
}

void UIPrivateMatchJoin::Join(const std::string& code) {
  constexpr size_t Length = 6;
  if (code.size() != Length) return ShowFailToJoinPopup("pm_error_code");
  int region = 0, version = 0;
  Utils::ExtractVersionAndRegion(code.substr(0, 2), region, version);
  if (region != Utils::CurrentNetworkRegionCode()) {
    AnalyticsTrackerNew::Instance().AddPrivateMatchJoinFail("pm_error_region");
    const std::string own = NetworkSettings::GetHumanReadableRegion(Client().RegionCode());
    return Say(StringLibrary::FormatString("pm_error_region", own));
  }
  if (version != CodeVersion) return ShowFailToJoinPopup("pm_error_version");
  ParentBinding().TextConnecting = StringLibrary::GetString("joining");
  ParentBinding().VisibleJoining = true;
  FrameTaskRunner::DestroyRunner(_waitForMasterClient, true);
  _waitForMasterClient = FrameTaskRunner::RunOnce(WaitForMasterClientConnect(code), this);
}

void UIPrivateMatchJoin::ShowFailToJoinPopup(const std::string& errorKey) {
  AnalyticsTrackerNew::Instance().AddPrivateMatchJoinFail(errorKey);
  Say(StringLibrary::GetString(errorKey));
}

Routine UIPrivateMatchJoin::WaitForMasterClientConnect(std::string code) {
  UIMainMenuBinding& root = ParentBinding();
  co_await WaitForLine(MaxWait);
  if (!IsLineReady()) {
    root.VisibleJoining = false;
    ShowFailToJoinPopup(UINetworkStatus::WhyNotConnected());
    co_return;
  }
  if (root.GameManager->CurrentGameRoom().InJoiningRoom()) co_return;
  EnterPrivateRoom(code);
  GameRoom()->onJoinRoomFinished = {this, &UIPrivateMatchJoin::OnJoinFinished};
  GameRoom()->JoinRoom(PrivateMatchSettings::PRIVATE_MATCH_CODE_PREFIX + code, OwnVehicle(), OwnSkin());
  AnalyticsTrackerNew::Instance().AddPrivateMatchJoin();
}

void UIPrivateMatchJoin::OnJoinFinished(bool success, int errorCode) {
  GameRoom()->onJoinRoomFinished = nullptr;
  ParentBinding().VisibleJoining = false;
  if (success) {
    SetVisible(false);
    return ParentBinding().MainScrollView->MainMenu->MainLobby->SetVisible(true);
  }
  ParentBinding().GameManager->SetCurrentGameRoom(RoomType::IOStyle);
  const auto error = static_cast<RoomError>(errorCode);
  if (error == RoomError::NoSuchRoom) return ShowFailToJoinPopup("pm_error_nogame");
  if (error == RoomError::ManyNames) return ShowFailToJoinPopup("pm_error_tries");
  if (error == RoomError::Closed || error == RoomError::Full) return ShowFailToJoinPopup("pm_error_full");
  ShowFailToJoinPopup(Client().IsConnected() ? "connection_server_error" : "pm_error_network");
}

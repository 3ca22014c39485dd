#include "game/menu/ui_leaderboard.h"

#include <algorithm>

#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "game/core/frame_task_runner.h"
#include "game/core/game_settings.h"
#include "game/core/utils.h"
#include "game/core/word_filter.h"
#include "game/profile/achievements.h"
#include "game/profile/backend_facade.h"
#include "game/profile/cloud_saving.h"
#include "game/profile/game_services_facade.h"
#include "game/profile/player_persistent_state.h"
#include "game/profile/realtime_leaderboard.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UILeaderboardEntry, UIContext, Visible, Rank, Username, Score, IsPlayerEntry, ServeAsSplit)
BINDABLE(UILeaderboard, UIAbstractContext, LeaderboardRecords)
BINDABLE(UILeaderboardMenu, UILeaderboard, VisibleGameServiceLogin, VisibleEmpty, VisibleOffline, OnClosePressed,
         OnGameServiceLoginButton, OnGameServiceLogoutButton, OnLeaderboardsButton, OnAchievementsButton)

// ---- The rows: the best ones, then a gap and the player's row, if it is not among them.

void UILeaderboard::CreateUILeaderboardEntries(int maxRecordNumber) {
  LeaderboardRecords.Clear();
  for (int i = 0; i < maxRecordNumber + 2; ++i) LeaderboardRecords.Add(std::make_shared<UILeaderboardEntry>());
}

UILeaderboardEntry* UILeaderboard::RefreshUILeaderboardRecords(int maxHighRecordNumber) {
  const RealtimeLeaderboard& board = RealtimeLeaderboard::Instance();
  const auto& records = board.LeaderboardRecords();
  const int shown = std::min(maxHighRecordNumber, static_cast<int>(records.size()));
  UILeaderboardEntry* player = nullptr;
  for (int i = 0; i < LeaderboardRecords.Count(); ++i) {
    UILeaderboardEntry& row = LeaderboardRecords[i];
    row.Visible = i < shown;
    row.ServeAsSplit = false;
    row.IsPlayerEntry = false;
    if (i >= shown) continue;
    const auto& record = records[i];
    const bool isPlayer = board.IsRecordCurrentPlayer(record.userId);
    const std::string& name = isPlayer && !board.LocalUsername.empty() ? board.LocalUsername : record.userName;
    row.Rank = i + 1;
    row.Score = record.score;
    row.IsPlayerEntry = isPlayer;
    row.Username = !isPlayer && WordFilter::IsUserNameContainsBadWords(name) ? "******" : name;
    if (isPlayer) player = &row;
  }
  return player ? player : ShowPlayerBelow();
}

UILeaderboardEntry* UILeaderboard::ShowPlayerBelow() {
  const RealtimeLeaderboard& board = RealtimeLeaderboard::Instance();
  const LeaderboardEntry& own = PlayerState().CurrentRegionLeaderboardEntry();
  const double hours = (Utils::CurrentUtcTime() - own.realtimeLeaderboardTimeSubmitTime) / 3600;
  // A rank of 0 means that the server has no entry for the player.
  if (own.realtimeLeaderboardScore <= 0 || hours > 1 || board.CurrentPlayerRank < 1) return nullptr;
  UILeaderboardEntry& split = LeaderboardRecords[LeaderboardRecords.Count() - 2];
  UILeaderboardEntry& last = LeaderboardRecords[LeaderboardRecords.Count() - 1];
  split.Visible = true;
  split.ServeAsSplit = true;
  last.Visible = true;
  last.Rank = board.CurrentPlayerRank;
  last.Username = board.LocalUsername.empty() ? PlayerState().nickName : board.LocalUsername;
  last.Score = own.realtimeLeaderboardScore;
  last.IsPlayerEntry = true;
  return &last;
}

// ---- The window

void UILeaderboardMenu::OnVisibilityChanged(bool visible) {
  FrameTaskRunner::End(_updateTaskID);
  if (!visible) return;
  CreateUILeaderboardEntries(MAX_HIGH_RECORD_NUMBER);
  Refresh();
  VisibleEmpty = false;  // unknown until the server answers
  _updateTaskID = FrameTaskRunner::RunOnce(KeepUpToDate(), this);
  VisibleGameServiceLogin = !GameServicesFacade::Instance().IsLoggedIn();
}

void UILeaderboardMenu::Refresh() {
  RefreshUILeaderboardRecords(MAX_HIGH_RECORD_NUMBER);
  const bool isEmpty = RealtimeLeaderboard::Instance().LeaderboardRecords().empty();
  const bool isOnline = App::Current().Part<RelayClient>().IsOnline();
  VisibleEmpty = isEmpty && isOnline;
  VisibleOffline = isEmpty && !isOnline;
}

Routine UILeaderboardMenu::KeepUpToDate() {
  for (;;) {
    const auto settings = GameSettings::Instance();
    const Callback<> show(this, &UILeaderboardMenu::Refresh);
    RealtimeLeaderboard::Instance().UpdateRealtimeLeaderboardResult(settings->maxLeaderboardFetchRecord(), show);
    co_await Seconds(settings->inMenuLeaderboardUpdateElaps());
  }
}

// ---- Leaderboards and achievements of the device's game service

void UILeaderboardMenu::OnGameServiceLoginButton() {
  IGameServicesFacade& services = GameServicesFacade::Instance();
  if (services.IsLoggedIn()) return;
  const Callback<bool> onAnswer(this, [this](bool success) {
    if (success) {
      PlayerState().autoConnectToGameService = true;
      VisibleGameServiceLogin = false;
      Achievements::RestoreAchievements();
      CloudSaving::Instance().Init();
    }
    BackendFacade::BackendLoginForCloudSaving();
  });
  services.Login([onAnswer](bool success) { onAnswer(success); });
}

void UILeaderboardMenu::OnGameServiceLogoutButton() {
  if (!GameServicesFacade::Instance().IsLoggedIn()) return;
  GameServicesFacade::Instance().Logout();
  PlayerState().autoConnectToGameService = false;
  VisibleGameServiceLogin = true;
}

void UILeaderboardMenu::OnLeaderboardsButton() {
  IGameServicesFacade& services = GameServicesFacade::Instance();
  services.IsLoggedIn() ? services.ShowLeaderboard() : OnGameServiceLoginButton();
}

void UILeaderboardMenu::OnAchievementsButton() {
  IGameServicesFacade& services = GameServicesFacade::Instance();
  services.IsLoggedIn() ? services.ShowAchievements() : OnGameServiceLoginButton();
}

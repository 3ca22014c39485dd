// The best scores of the hour, with the player's own row.
#pragma once

#include <string>

#include "game/menu/ui_abstract_context.h"
#include "game/ui_framework/context_list.h"

class UILeaderboardEntry : public UIContext {
 public:
  const ContextMembers& Members() const override;
  ContextSetter<bool> Visible{false}, IsPlayerEntry{false};
  ContextSetter<bool> ServeAsSplit{false};  // between the best and the player far below them
  ContextSetter<int> Rank, Score;           // ranks count from 1
  ContextSetter<std::string> Username;
};

class UILeaderboard : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;

 protected:
  void CreateUILeaderboardEntries(int maxRecordNumber);
  UILeaderboardEntry* RefreshUILeaderboardRecords(int maxHighRecordNumber);  // returns the player's row, or null
  ContextList<UILeaderboardEntry> LeaderboardRecords;

 private:
  UILeaderboardEntry* ShowPlayerBelow();  // if the player is not among the best; null without a score
};

// The leaderboard window of the home page, with buttons for the device's game service.
class UILeaderboardMenu : public UILeaderboard {
 public:
  static constexpr int MAX_HIGH_RECORD_NUMBER = 10;
  using UILeaderboard::UILeaderboard;
  const ContextMembers& Members() const override;

  void OnClosePressed() { SetVisible(false); }
  void OnGameServiceLoginButton();
  void OnGameServiceLogoutButton();
  void OnLeaderboardsButton();
  void OnAchievementsButton();

 protected:
  void OnVisibilityChanged(bool visible) override;
  Callback<> BackAction() override { return {this, &UILeaderboardMenu::OnClosePressed}; }

 private:
  Routine KeepUpToDate();
  void Refresh();
  int _updateTaskID = -1;
  Pushed<bool> VisibleGameServiceLogin;
  Pushed<bool> VisibleEmpty;  // nobody has a score in this hour
  Pushed<bool> VisibleOffline;
};

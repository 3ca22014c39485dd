// Leaderboard of the best match scores in the last one to two hours, for each region of the network. There are two
// boards, which are reset in turn, one each hour. Scores go to both, and the older one is shown.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/object/event.h"
#include "game/core/service.h"

class RealtimeLeaderboard : public Service<RealtimeLeaderboard>, public Referable {
 public:
  static std::unique_ptr<RealtimeLeaderboard> OfDevice();

  struct LeaderboardRecord {
    std::string userId, userName;
    int score = 0;
  };
  using OnRank = Callback<int, int, std::string>;  // position from 0, or -1 without an entry; score; name
  using OnList = Callback<const std::vector<LeaderboardRecord>*>;  // null if it could not be read

  virtual bool IsRecordCurrentPlayer(const std::string& userId) const = 0;
  virtual std::string ParseUsername(const std::string& displayName) const = 0;
  virtual std::string GetLeaderboardName(bool current) const = 0;
  virtual void UpdateHighScore(const std::string& leaderboardName, int score, Callback<bool> onSuccess) = 0;
  virtual void UpdateDisplayName(const std::string& displayName) = 0;
  virtual void GetPlayerRank(const std::string& leaderboardName, OnRank onGetResult) = 0;
  virtual void GetLeaderboard(const std::string& leaderboardName, int requestCount, OnList onGetResult) = 0;

  // As read last.
  const std::vector<LeaderboardRecord>& LeaderboardRecords() const { return _leaderboardRecords; }
  int CurrentPlayerRank = 0;  // from 1; 0: the player has no entry
  std::string LocalUsername;

  void UpdateRealtimeLeaderboardResult(int topNScore, Callback<> onFinish);
  // The score of a match that has just ended.
  void UpdateRealtimeLeaderboardScore(const std::string& vehicle, int score);
  static inline PerApp<bool> hasGreatScore;  // since the leaderboard last opened by itself
  void SendScore();  // sends the best score that has not reached the boards, e.g. after a lost connection
  void UpdateLeaderboardDisplayName(const std::string& userName);

  static bool NeedFilterScore(int myStats);        // the player's own score is plausible
  void FilterLeaderBoardScore();                   // drops leaders with implausible scores
  static float LeaderboardScoreInvaildProgress();  // elapsed part of the hour after which any score counts; 0 after it
  static int GetMergedRegionCode(int region) { return region; }

 private:
  void OnRankRead(int position, int score, const std::string& displayName);
  void ForgetOldScore();
  static void Count(int score);  // stores it as the best score of an hour that begins now

  int _unsentScore = 0;
  double _unsentSince = 0;
  std::string _unsentVehicle;

  std::vector<LeaderboardRecord> _leaderboardRecords;  // best first
};

// Uses the backend's boards. Display names there begin with ten random digits, to keep them unique.
class RealtimeLeaderboardBackend : public RealtimeLeaderboard {
 public:
  bool IsRecordCurrentPlayer(const std::string& userId) const override;
  std::string ParseUsername(const std::string& displayName) const override;
  std::string GetLeaderboardName(bool current) const override;
  void UpdateHighScore(const std::string& leaderboardName, int score, Callback<bool> onSuccess) override;
  void UpdateDisplayName(const std::string& displayName) override;
  void GetPlayerRank(const std::string& leaderboardName, OnRank onGetResult) override;
  void GetLeaderboard(const std::string& leaderboardName, int requestCount, OnList onGetResult) override;
};

class NullRealtimeLeaderboard : public RealtimeLeaderboard {
 public:
  bool IsRecordCurrentPlayer(const std::string&) const override { return true; }
  std::string ParseUsername(const std::string& displayName) const override { return displayName; }
  std::string GetLeaderboardName(bool) const override { return ""; }
  void UpdateHighScore(const std::string& leaderboardName, int score, Callback<bool> onSuccess) override;
  void UpdateDisplayName(const std::string& displayName) override;
  void GetPlayerRank(const std::string& leaderboardName, OnRank onGetResult) override;
  void GetLeaderboard(const std::string& leaderboardName, int requestCount, OnList onGetResult) override;
};

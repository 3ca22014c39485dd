// The home page, with the road into a match.
#pragma once

#include "engine/object/app.h"
#include "engine/object/ref.h"
#include "engine/time/routine.h"

class UIMainMenuBinding;

class UIMainMenu : public Referable {
 public:
  enum class BannerType {
    None,
    StartPack,
    LimitTimeOffer,
    VehicleShare,
    WelcomeScreen,
    PrivateMatches,
    TrainingBanner,
    FreeGift
  };

  explicit UIMainMenu(UIMainMenuBinding& root) : _root(root) {}

  // Into an open room: online where the line is good, else alone with bots.
  void OnPlayPressed();
  void OnSinglePlayerPressed();  // the connection's indicator: who plays alone wants to be online again
  void OnJoinRoomFinished(bool success, int errorCode);
  // Once a second, while the home page is seen: brings the player back online.
  void StartNetworkStateScanner();
  void StopNetworkStateScanner();

  BannerType CurrentBannerType = BannerType::None;
  int DeathInCurrentSession = 0;
  static inline PerApp<bool> showNewCarShare;  // a vehicle is new since the last match: offer to show it to friends
  static inline PerApp<bool> autoPopoutRealtimeLeaderboard;  // a great score: the next visit opens with the leaderboard

 private:
  static constexpr int ScannerGroup = 390239;  // of frame tasks
  static constexpr int MatchesUntilOnline = 3;
  void ChooseConnection();
  void MeetFriends();
  void GetFriendsList();
  Routine RefreshNetworkState();
  UIMainMenuBinding& _root;
  int _matchesAlone = 0;
};

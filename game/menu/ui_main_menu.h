// The home page: the player, his vehicle, and the road into a match. It also owns what opens from here.
#pragma once

#include <memory>
#include <string>

#include "engine/math/colour.h"
#include "engine/math/vector.h"
#include "engine/object/app.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"
#include "engine/time/routine.h"
#include "game/menu/ui_abstract_context.h"
#include "game/ui_framework/context_list.h"

class DebugContext;
class UIFacebook;
class UIFreeGiftBanner;
class UIGemPackOffer;
class UILeaderboardMenu;
class UILevelSelect;
class UIMainLobby;
class UIMainScrollView;
class UIPrivateMatchCreate;
class UIPrivateMatchJoin;
class UIPrivateMatchOffer;
class UIStartPackOffer;
class UIUpcomingCarPurchase;
class UIVehicleOffer;

class UIMainMenu : public UIAbstractContext {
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
  enum class WelcomeMessageState { Hidden, Training, Multiplayer, PrivateMatches };

  UIMainMenu(UIMainMenuBinding& parentBinding, UIMainScrollView& mainScrollView);
  ~UIMainMenu() override;
  const ContextMembers& Members() const override;

  const std::unique_ptr<UIStartPackOffer> StartPackOffer, StartPackOfferBanner;
  const std::unique_ptr<UIUpcomingCarPurchase> UpcomingCar;
  const std::unique_ptr<UIGemPackOffer> GemPackOffer;
  const std::unique_ptr<UIVehicleOffer> VehicleOffer;
  const std::unique_ptr<UIFreeGiftBanner> FreeGiftBanner;
  const std::unique_ptr<UIFacebook> Facebook;
  const std::unique_ptr<UILeaderboardMenu> LeaderboardMenu;
  ContextList<DebugContext> DebugMenu;  // one, if the developers want it
  const std::unique_ptr<UILevelSelect> LevelSelect;
  const std::unique_ptr<UIPrivateMatchJoin> PrivateMatchJoin;
  const std::unique_ptr<UIPrivateMatchCreate> PrivateMatchCreate;
  const std::unique_ptr<UIMainLobby> MainLobby;
  const std::unique_ptr<UIPrivateMatchOffer> PrivateMatchOffer;

  // ---- Coming and going.
  void Init();
  void DelayedInit();  // once the title has gone
  void Shutdown();
  void StartUIChecker() {}
  void StopUIChecker() {}
  void StartNetworkStateScanner();  // once a second: how the line is, and back online where that is wanted
  void StopNetworkStateScanner();

  // ---- Into a match.
  void OnPlayPressed();  // an open room: online where the line is good, else alone with bots
  void OnJoinRoomFinished(bool success, int errorCode);
  void OnJoinRoomFailed();
  void OnSinglePlayerPressed();  // the connection's sign
  void UpdatePlayerNickName();
  void OnSettingsPressed();
  void OnMissionsPressed();
  void OnUserNameEndEdit(std::string username);

  // ---- What the player sees of himself.
  void RefreshSelectVehicle();
  void RunSnapShot(const std::string& /*vehicleName*/) {}  // a picture of it to share
  void ShowCoinReward(int amount, int oldCoins, const Vector3& startPosition, Callback<bool> showHideText = {});
  void RefreshMissions() {}

  // ---- Prompts and banners.
  void RefreshAdaptableSection(bool /*fromGacha*/) {}
  void StartAdapatableSectionUpdateTask() {}
  void StopAdapatableSectionUpdateTask() {}
  void RefreshBanner() {}
  void HideAllBanner() {}
  void RefereshSpecialOfferButtons() {}
  void ResetSpecialOfferUI() { RefereshSpecialOfferButtons(); }
  void ShowRateAppPopup() {}
  void OnReceivedBillingProducts() {}
  bool OwnsAllUpcomingVehicles() const { return false; }
  BannerType CurrentBannerType() const { return _currentBannerType; }
  Event<> OnRefreshBanner;
  int DeathInCurrentSession = 0;
  bool LastRoundGachaUsed = false;  // from the last end screen
  int TutorialCoolDown = 0;         // visits before the store's lesson may come
  bool NeedToShowPrivateMatchReward = false;
  bool inTutorialMode = false;  // the store's lesson: no way but on

  ReadBack<Vector3> CoinStartPosition, CoinEndPosition;
  Pushed<bool> VisibleCoinsEarned;
  Pushed<int> TextCoinsEarned;
  Pushed<bool> VisibleMission;  // its button
  Pushed<bool> VisibleShareReward, VisibleUpcomingCarButton;
  Pushed<bool> VisibleTutorialElements;       // of the store's lesson
  void SetVisibleTutorialWindow(int window);  // its steps; 0: none
  int VisibleTutorialWindow() const { return _visibleTutorialWindow; }
  Pushed<std::string> SelectedVehicleModel;
  Pushed<Ref<Texture>> VehicleSkin;
  Pushed<Ref<Material>> VehicleCustomMaterial;
  PushedReadBack<std::string> UserName;
  Pushed<int> VisibleNetworkState;  // 0: online, 1: not connected, 2: alone, 3: connecting
  Pushed<Colour> ColorNetworkState;
  Pushed<std::string> MultiplayerStatus;

  static inline PerApp<bool> showNewCarShare;  // a vehicle is new since the last match: offer to show it to friends
  static inline PerApp<bool> autoPopoutRealtimeLeaderboard;  // a great score: the next visit opens with the leaderboard

 private:
  static constexpr int ScannerGroup = 390239;  // of frame tasks
  void ChooseConnection();
  Routine RefreshNetworkState();

  UIMainScrollView& _mainScrollView;
  BannerType _currentBannerType = BannerType::None;
  Pushed<int> _VisibleTutorialWindow;
  int _visibleTutorialWindow = 0;
};

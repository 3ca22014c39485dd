// Tuning values of the whole game: the library "Libraries/game-settings". Read-only while the game runs, but for the
// two notification tables that developers can replace.
#pragma once

#include <string>
#include <vector>

#include "game/core/powerup_type.h"
#include "game/core/script_library.h"
#include "game/core/value_types.h"

class Description;

class GameSettings : public ScriptLibrary<GameSettings> {
 public:
  static constexpr const char* LibraryName = "Libraries/game-settings";
  static void Describe(Description& d);

  // Bots: weights of the starting score 0 to 5, of the vehicle level 0 to 2, and of the skin classes.
  const std::vector<float>& AiScoreProbabilities() const { return _aiScoreProbabilities; }
  const std::vector<float>& AiVehicleLevelProbabilities() const { return _aiVehicleLevelProbabilities; }
  const std::vector<float>& AISkinProbabilities() const { return _aISkinProbabilities; }

  // Crowns.
  int GetCoinAmount(int score) const;                               // dropped by a destroyed vehicle with that score
  float TimeToSpawnNewCoin() const { return _timeToSpawnNewCoin; }  // seconds
  int MaxCoinsInMap() const { return _maxCoinsInMap; }
  const std::vector<int>& CoinRewardTiers() const { return _coinRewardTiers; }  // crown counts

  // Vehicles in a match.
  int HealthPerNotch() const { return _healthPerNotch; }
  int LowHealth() const { return _lowHealth; }
  const IntRange& ScoreScaleRange() const { return _scoreScaleRange; }
  const Vector2& ScoreScaleRangeAmount() const { return _scoreScaleRangeAmount; }
  int ScoreForDisplayHighlighAsFullScreen() const { return _scoreForDisplayHighlighAsFullScreen; }
  float IndicatorSpacing() const { return _indicatorSpacing; }
  float TimeUntilSecondAction() const { return _timeUntilSecondAction; }  // seconds
  const std::vector<PowerupType>& InitialPowerUpList() const { return _initialPowerUpList; }
  float TimeNeededForHandbrakeMission() const { return _timeNeededForHandbrakeMission; }  // seconds
  float LeaveGameDelay() const { return _leaveGameDelay; }                                // seconds
  const std::vector<float>& EndScreenTimers() const { return _endScreenTimers; }          // seconds

  // Missions, gifts, prize draws and notifications.
  int RewardMultipler() const { return _rewardMultipler; }
  int MinRewardTierForMissionUnlock() const { return _minRewardTierForMissionUnlock; }
  int MinDeathsForMissionUnlock() const { return _minDeathsForMissionUnlock; }
  int AverageMissionReward() const { return _averageMissionReward; }  // coins
  int MaxSelectableMissions() const { return _maxSelectableMissions; }
  int NewMissionTime() const { return _newMissionTime; }                                    // hour of the day
  int ShowMissionTimerBuffer() const { return _showMissionTimerBuffer; }                    // minutes
  int VideoRewardAmount() const { return _videoRewardAmount; }                              // coins
  const IntRange& GiftRewardAmount() const { return _giftRewardAmount; }                    // coins
  const IntRange& SuperGiftRewardAmount() const { return _superFreeGiftAmount; }            // coins
  const std::vector<int>& FixedGiftRewardAmount() const { return _fixedGiftRewardAmount; }  // coins of the first gifts
  const std::vector<float>& GiftTimersInMinutes() const { return _giftTimersInMinutes; }    // by reward tier
  const std::vector<int>& GiftNotificationTimersInMinutes() const { return _giftNotificationTimersInMinutes; }
  void SetGiftNotificationTimersInMinutes(std::vector<int> minutes) {
    _giftNotificationTimersInMinutes = std::move(minutes);
  }
  const std::vector<int>& MissionNotifcationTimersInMinutes() const { return _missionNotificationTimersInMinutes; }
  void SetMissionNotifcationTimersInMinutes(std::vector<int> minutes) {
    _missionNotificationTimersInMinutes = std::move(minutes);
  }
  // Free gifts collected before their notifications begin.
  int NotificationOptInFreeGiftThreshold() const { return _notificationOptInFreeGiftThreshold; }
  int GachaPrice() const { return _gachaPrice; }  // coins
  int AbsentHoursToQualifiedEnhancedGacha() const { return _absentHoursToQualifiedEnhancedGacha; }
  int MaxEnhancedGachaChance() const { return _maxEnhancedGachaChance; }

  // End screen's crown bar.
  float CrownBarPixels() const { return _crownBarPixels; }
  float CrownBarFillSpeed() const { return _crownBarFillSpeed; }
  int CrownBarNotches() const { return _crownBarNotches; }

  // Keys of outside services: values of a deployment, set in the content.
  const std::string& AdsApplicationKeyAndroid() const { return _adsApplicationKeyAndroid; }
  const std::string& AdsApplicationKeyIOS() const { return _adsApplicationKeyIOS; }
  const std::string& AnalyticsKeyAndroid() const { return _analyticsKeyAndroid; }
  const std::string& AnalyticsKeyIOS() const { return _analyticsKeyIOS; }
  const std::string& AttributionDevKey() const { return _attributionDevKey; }
  const std::string& AttributionKeyAndroid() const { return _attributionKeyAndroid; }

  // Kept in the asset, read by nothing.
  int Version() const { return _version; }
  int VideoAddLength() const { return _videoAdLength; }
  const std::vector<int>& BarAmount() const { return _barAmount; }
  float CrownBarEaseTime() const { return _crownBarEaseTime; }
  int NotificationOptInFreeGiftThresholdA() const { return _notificationOptInFreeGiftThresholdA; }
  int NotificationOptInFreeGiftThresholdB() const { return _notificationOptInFreeGiftThresholdB; }
  const std::string& DebugUserName() const { return _debugUserName; }
  const std::string& BundleIdentifier() const { return _bundleIdentifier; }
  const std::string& AttributionKeyIOS() const { return _attributionKeyIOS; }

  const std::string& GetAppDownloadURL() const { return androidDownloadURL; }

  // Crowns lying in the arena; a drop that would make more is refused.
  float MaxSceneCrowns = 50;

  // Leaderboards.
  std::string backendTitleID;
  std::string backendLeaderboardBase = "RealTimeHighScore";
  float inMenuLeaderboardUpdateElaps = 20;
  float inGameLeaderboardUpdateElaps = 10;
  int maxLeaderboardFetchRecord = 50;
  int maxLeaderboardDisplayRecord = 10;
  int scoreForAutoPopoutLeaderboard = 10;
  int maxCrownGetPerSecond = 4;

  // Pages opened in the device's browser.
  std::string facebookURL;
  std::string twitterURL;
  std::string youtubeURL;
  std::string privacyPolicyURL;
  std::string androidStoreURL;
  std::string helpURL;
  std::string iOSstoreURL;
  std::string iOSDownloadURL;
  std::string facebookFollowHelpURL;

 private:
  std::vector<int> _coinDropRatio{1, 1, 2, 3, 4, 5, 5, 6, 6, 7, 7, 8, 8, 9, 9, 10};
  std::string androidDownloadURL;
  std::vector<float> _aiScoreProbabilities{0.4f, 0.28f, 0.2f, 0.07f, 0.03f, 0.02f};
  std::vector<float> _aiVehicleLevelProbabilities{0.8f, 0.1f, 0.1f};
  std::vector<float> _aISkinProbabilities{0.15f, 0.1f, 0.05f, 0.7f};
  float _timeToSpawnNewCoin = 5;
  int _maxCoinsInMap = 5;
  std::vector<int> _coinRewardTiers{2, 4, 6, 8, 10, 11, 13, 14, 16, 17, 19, 20, 21};
  int _healthPerNotch = 20;
  int _lowHealth = 25;
  IntRange _scoreScaleRange{0, 15};
  Vector2 _scoreScaleRangeAmount{1, 2};
  int _scoreForDisplayHighlighAsFullScreen = 6;
  float _indicatorSpacing = 0.1f;
  float _timeUntilSecondAction = 2;
  std::vector<PowerupType> _initialPowerUpList;
  float _timeNeededForHandbrakeMission = 0.5f;
  float _leaveGameDelay = 1.5f;
  std::vector<float> _endScreenTimers{1.5f, 1, 1.5f, 1.25f, 0.25f, 10};
  int _rewardMultipler = 5;
  int _minRewardTierForMissionUnlock = 1;
  int _minDeathsForMissionUnlock = 3;
  int _averageMissionReward = 60;
  int _maxSelectableMissions = 3;
  int _newMissionTime = 3;
  int _showMissionTimerBuffer = 210;
  int _videoRewardAmount = 25;
  IntRange _giftRewardAmount{40, 60};
  IntRange _superFreeGiftAmount{150, 180};
  std::vector<int> _fixedGiftRewardAmount{100, 80, 70};
  std::vector<float> _giftTimersInMinutes{3, 6, 10, 30, 60, 180, 360};
  std::vector<int> _giftNotificationTimersInMinutes{1440, 7200, 14400, 21600, 30240};
  std::vector<int> _missionNotificationTimersInMinutes{1410, 4290};
  int _notificationOptInFreeGiftThreshold = 3;
  int _gachaPrice = 100;
  int _absentHoursToQualifiedEnhancedGacha = 192;
  int _maxEnhancedGachaChance = 2;
  float _crownBarPixels = 1048;
  float _crownBarFillSpeed = 3;
  int _crownBarNotches = 14;
  std::string _adsApplicationKeyAndroid;
  std::string _adsApplicationKeyIOS;
  std::string _analyticsKeyAndroid;
  std::string _analyticsKeyIOS;
  std::string _attributionDevKey;
  std::string _attributionKeyAndroid = "com.quendarine.zembrathorn";
  int _version = 1;
  int _videoAdLength = 20;
  std::vector<int> _barAmount{15, 29};
  float _crownBarEaseTime = 7;
  int _notificationOptInFreeGiftThresholdA = 5;
  int _notificationOptInFreeGiftThresholdB = 6;
  std::string _debugUserName;
  std::string _bundleIdentifier = "com.quendarine.zembrathorn";
  std::string _attributionKeyIOS;
};

// The player's saved state: one shared object, loaded at first use and kept; written only by Save. What a saved text
// lacks reads as the values given here, so a text of an older game stays good. Times are seconds since 1970.
#pragma once

#include <string_view>

#include "engine/object/ref.h"
#include "game/profile/saved_records.h"
#include "game/vehicles/car_types.h"
#include "game/vehicles/vehicle_library.h"

class PlayerPersistentState : public Referable {
 public:
  static void Describe(Description& d);

  static PlayerPersistentState& Load();
  static void Save();  // nothing when no state was loaded

  OwnedVehicle* GetOwnedVehicle(std::string_view name);  // by name, ignoring case; none when it is not owned
  OwnedVehicle* GetOwnedVehicle(const VehicleLibrary::Definition& definition) {
    return GetOwnedVehicle(definition.name);
  }

  const OwnedVehicle& GetRandomOwnedVehicle() const;

  // What all peers are told of a vehicle's player, in the bytes of a number. Skin 255: the one that fits.
  int64_t GetPlayerInfo(std::string_view carName, VehicleController playerType, int prestigePoints, int score,
                        int privateMatchSlotIndex, uint8_t skinID) const;
  static void UnpackPlayerInfo(int64_t data, uint8_t& skinID, uint8_t& rank, uint8_t& level, uint8_t& playerType,
                               uint8_t& score, uint8_t& slotIndex);

  const RoomConfigEntry* GetRoomConfigEntry(std::string_view mapName) const;  // none: the usual
  bool MissionsUnlocked() const;
  void UpdateDailyMissions() {}
  bool CoinDoublerBought() const;

  int Coins() const { return coins; }
  void SetCoins(int balance);
  int Gems() const { return gems; }
  void SetGems(int balance);
  int PrestigePoints() const { return prestigePoints; }

  std::vector<QueuedMission> queuedMissions;
  std::vector<int> startMissionUIDs;
  std::vector<OwnedVehicle> ownedVehicles{{.name = "chuck"}};
  std::string selectedVehicle = "chuck";
  int rewardedVideoCount = 0;
  int prevPrestigePoints = 0;
  int coinsEarned = 0;
  int gemsEarned = 0;
  bool disabledNotifications = false;
  int currentRewardTier = -1;
  int nextMissionUpdateTime = -1;
  int installTime = -1;
  int timeTillNextGiftSerialised = 0;
  std::vector<uint8_t> ownedSkinIds{0};
  std::vector<std::string> facebookFriends;
  std::string facebookID;
  bool willingToStreamingRewardVideoUnderCellularData = false;
  int topScore = 0;
  bool gotNewTopScore = false;
  RateMyAppStatus rateMyAppStatus = RateMyAppStatus::NotReadyToRate;
  int lastFacebookHardNotificationLevel = 0;
  int lastFacebookInviteDeathLevel = 0;
  int lastSessionTime = 0;
  int sessionNumber = 0;
  int enhancedGachaChance = 0;
  int freeGiftAcquired = 0;
  int gachaCommonPlayed = 0;
  int gachaRarePlayed = 0;
  int gachaEpicPlayed = 0;
  int gachaLegendaryPlayed = 0;
  int deaths = 0;
  int deathsInPrestigeLevel = 0;
  int deathsAfterFBLogin = 0;
  int deathsInCurrentVersion = 0;
  int matchPlayed = 0;
  int lastGiftCollectTimeEpochSeconds = -1;
  bool queuedNewMissions = false;
  bool askedForMissionNotifications = false;
  bool editorRun = false;
  bool claimedFacebookConnectPrize = false;
  AdaptableSectionTutorialProgress adaptableSectionTutorialProgress = AdaptableSectionTutorialProgress::Start;
  bool completeTutorial = false;
  bool showedWelcomePopup = false;
  bool showedPrivateMatchesPopup = false;
  bool showedTrainingPopup = false;
  int currentInitialPowerUpIndex = 0;
  int currentMissionSet = -1;
  std::string nickName;
  int lastShareIncentiveReward = 0;
  PayerType payerType = PayerType::NonPayer;
  int lastPurchaseTime = 0;
  bool iapTutorialFinished = false;
  int deathsAfterIAPTutorialFinished = 0;
  bool carLabTutorialFinished = false;
  int startPackShowTime = 0;
  bool startPackConsumed = false;
  int lastLimitTimeOfferPurchaseTime = 0;
  int lastLimitTimeOfferShowTime = 0;
  LimitTimeOfferType lastLimitTimeOfferType = LimitTimeOfferType::NoOffer;
  int lastLimitTimeOfferGemPackIndex = -1;
  std::string lastLimitTimeOfferVehicleName;
  std::string desireVehicleName;
  int lastLimitTimeOfferVehicleGemPrice = 0;
  bool lastLimitTimeOfferConsumed = false;
  bool rightHandButtons = true;
  bool buttonControls = true;
  bool musicOn = true;
  bool soundsOn = true;
  bool batterySaveOn = false;
  bool doubleRewardOnVideo = false;
  int videoAvailableInDoubleReward = 0;
  int lastVideoReactionChance = 0;
  int doubleRewardVideoCooldownChance = 0;
  std::vector<LeaderboardEntry> leaderboardEntries;
  LeaderboardEntry globalEntry;
  bool autoConnectToGameService = true;
  bool telefragAchieved = false;
  bool flipCarAchieved = false;
  bool completeDailyMissionAchieved = false;
  int cloudSavingSyncIndex = 0;
  bool showedCloudSavePrompt = false;
  CloudSavingType cloudSavingType = CloudSavingType::None;
  int lastestPrestigePointFromCloudSaving = 0;
  int lastestVehicleOwnedFromCloudSaving = 0;
  float interstitialCoolDown = 0;
  bool skipDoubleRewardVideo = false;
  int lastRemoteConfigFetchTime = 0;
  std::string lastUpgradeNotifyVersion;
  int interstitialCoolDownTime = 240;
  int dynamicInterstitialCoolDownTime = 240;
  int maxLeaderboardAllowScore = 2000;
  std::string recommededVersion;
  float secondsUntilRoomExpires = 900;
  std::vector<std::string> bannedVersions;
  bool showedChinaPrompt = false;
  int coinDoublerStartTime = 0;
  int coinDoublerEndTime = 0;
  int coinDoublerPurchases = 0;
  bool privateMatchOfferShown = false;
  bool levelSelectOpened = false;
  bool privateMatchRewardAcquired = false;
  bool upcomingCarBannerShown = false;
  int advancedVehiclePurchases = 0;
  std::vector<RoomConfigEntry> roomConfigs;
  int outrightVehiclePurchased = 0;
  int outrightVehicleUpgraded = 0;
  bool outrightUserTracked = false;
  std::vector<PowerupCustomisationEntry> powerupCustomisationEntires;
  int coinOwedToPlayer = 0;
  std::vector<SerializableNotification> queuedNotifications;

 private:
  uint8_t ChooseSkin(std::string_view carName, VehicleController playerType) const;

  int prestigePoints = 0;
  int coins = 0;
  int gems = 0;
};

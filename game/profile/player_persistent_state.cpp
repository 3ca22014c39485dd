#include "game/profile/player_persistent_state.h"

#include <algorithm>

#include "engine/device/preferences.h"
#include "engine/object/app.h"
#include "engine/object/record_text.h"
#include "game/core/game_settings.h"
#include "game/core/string_extensions.h"
#include "game/core/utils.h"
#include "game/powerups/power_up_library.h"
#include "game/profile/prestige_map.h"
#include "game/vehicles/skin_library.h"

namespace {

constexpr const char* StateKey = "PLAYER_STATE";
constexpr const char* VersionKey = "PLAYER_STATE_VERSION";
constexpr int Version = 83;

PerApp<std::unique_ptr<PlayerPersistentState>> loadedInstance;

}  // namespace

void PlayerPersistentState::Describe(Description& d) {
  using S = PlayerPersistentState;
  d.Field("queuedMissions", &S::queuedMissions)
      .Field("startMissionUIDs", &S::startMissionUIDs)
      .Field("ownedVehicles", &S::ownedVehicles)
      .Field("selectedVehicle", &S::selectedVehicle)
      .Field("rewardedVideoCount", &S::rewardedVideoCount)
      .Field("prestigePoints", &S::prestigePoints)
      .Field("prevPrestigePoints", &S::prevPrestigePoints)
      .Field("coins", &S::coins)
      .Field("gems", &S::gems)
      .Field("coinsEarned", &S::coinsEarned)
      .Field("gemsEarned", &S::gemsEarned)
      .Field("disabledNotifications", &S::disabledNotifications)
      .Field("currentRewardTier", &S::currentRewardTier)
      .Field("nextMissionUpdateTime", &S::nextMissionUpdateTime)
      .Field("installTime", &S::installTime)
      .Field("timeTillNextGiftSerialised", &S::timeTillNextGiftSerialised)
      .Field("ownedSkinIds", &S::ownedSkinIds)
      .Field("facebookFriends", &S::facebookFriends)
      .Field("facebookID", &S::facebookID)
      .Field("willingToStreamingRewardVideoUnderCellularData", &S::willingToStreamingRewardVideoUnderCellularData)
      .Field("topScore", &S::topScore)
      .Field("gotNewTopScore", &S::gotNewTopScore)
      .Field("rateMyAppStatus", &S::rateMyAppStatus)
      .Field("lastFacebookHardNotificationLevel", &S::lastFacebookHardNotificationLevel)
      .Field("lastFacebookInviteDeathLevel", &S::lastFacebookInviteDeathLevel)
      .Field("lastSessionTime", &S::lastSessionTime)
      .Field("sessionNumber", &S::sessionNumber)
      .Field("enhancedGachaChance", &S::enhancedGachaChance)
      .Field("freeGiftAcquired", &S::freeGiftAcquired)
      .Field("gachaCommonPlayed", &S::gachaCommonPlayed)
      .Field("gachaRarePlayed", &S::gachaRarePlayed)
      .Field("gachaEpicPlayed", &S::gachaEpicPlayed)
      .Field("gachaLegendaryPlayed", &S::gachaLegendaryPlayed)
      .Field("deaths", &S::deaths)
      .Field("deathsInPrestigeLevel", &S::deathsInPrestigeLevel)
      .Field("deathsAfterFBLogin", &S::deathsAfterFBLogin)
      .Field("deathsInCurrentVersion", &S::deathsInCurrentVersion)
      .Field("matchPlayed", &S::matchPlayed)
      .Field("lastGiftCollectTimeEpochSeconds", &S::lastGiftCollectTimeEpochSeconds)
      .Field("queuedNewMissions", &S::queuedNewMissions)
      .Field("askedForMissionNotifications", &S::askedForMissionNotifications)
      .Field("editorRun", &S::editorRun)
      .Field("claimedFacebookConnectPrize", &S::claimedFacebookConnectPrize)
      .Field("adaptableSectionTutorialProgress", &S::adaptableSectionTutorialProgress)
      .Field("completeTutorial", &S::completeTutorial)
      .Field("showedWelcomePopup", &S::showedWelcomePopup)
      .Field("showedPrivateMatchesPopup", &S::showedPrivateMatchesPopup)
      .Field("showedTrainingPopup", &S::showedTrainingPopup)
      .Field("currentInitialPowerUpIndex", &S::currentInitialPowerUpIndex)
      .Field("currentMissionSet", &S::currentMissionSet)
      .Field("nickName", &S::nickName)
      .Field("lastShareIncentiveReward", &S::lastShareIncentiveReward)
      .Field("payerType", &S::payerType)
      .Field("lastPurchaseTime", &S::lastPurchaseTime)
      .Field("iapTutorialFinished", &S::iapTutorialFinished)
      .Field("deathsAfterIAPTutorialFinished", &S::deathsAfterIAPTutorialFinished)
      .Field("carLabTutorialFinished", &S::carLabTutorialFinished)
      .Field("startPackShowTime", &S::startPackShowTime)
      .Field("startPackConsumed", &S::startPackConsumed)
      .Field("lastLimitTimeOfferPurchaseTime", &S::lastLimitTimeOfferPurchaseTime)
      .Field("lastLimitTimeOfferShowTime", &S::lastLimitTimeOfferShowTime)
      .Field("lastLimitTimeOfferType", &S::lastLimitTimeOfferType)
      .Field("lastLimitTimeOfferGemPackIndex", &S::lastLimitTimeOfferGemPackIndex)
      .Field("lastLimitTimeOfferVehicleName", &S::lastLimitTimeOfferVehicleName)
      .Field("desireVehicleName", &S::desireVehicleName)
      .Field("lastLimitTimeOfferVehicleGemPrice", &S::lastLimitTimeOfferVehicleGemPrice)
      .Field("lastLimitTimeOfferConsumed", &S::lastLimitTimeOfferConsumed)
      .Field("rightHandButtons", &S::rightHandButtons)
      .Field("buttonControls", &S::buttonControls)
      .Field("musicOn", &S::musicOn)
      .Field("soundsOn", &S::soundsOn)
      .Field("batterySaveOn", &S::batterySaveOn)
      .Field("doubleRewardOnVideo", &S::doubleRewardOnVideo)
      .Field("videoAvailableInDoubleReward", &S::videoAvailableInDoubleReward)
      .Field("lastVideoReactionChance", &S::lastVideoReactionChance)
      .Field("doubleRewardVideoCooldownChance", &S::doubleRewardVideoCooldownChance)
      .Field("leaderboardEntries", &S::leaderboardEntries)
      .Field("globalEntry", &S::globalEntry)
      .Field("autoConnectToGameService", &S::autoConnectToGameService)
      .Field("telefragAchieved", &S::telefragAchieved)
      .Field("flipCarAchieved", &S::flipCarAchieved)
      .Field("completeDailyMissionAchieved", &S::completeDailyMissionAchieved)
      .Field("cloudSavingSyncIndex", &S::cloudSavingSyncIndex)
      .Field("showedCloudSavePrompt", &S::showedCloudSavePrompt)
      .Field("cloudSavingType", &S::cloudSavingType)
      .Field("lastestPrestigePointFromCloudSaving", &S::lastestPrestigePointFromCloudSaving)
      .Field("lastestVehicleOwnedFromCloudSaving", &S::lastestVehicleOwnedFromCloudSaving)
      .Field("interstitialCoolDown", &S::interstitialCoolDown)
      .Field("skipDoubleRewardVideo", &S::skipDoubleRewardVideo)
      .Field("lastRemoteConfigFetchTime", &S::lastRemoteConfigFetchTime)
      .Field("lastUpgradeNotifyVersion", &S::lastUpgradeNotifyVersion)
      .Field("interstitialCoolDownTime", &S::interstitialCoolDownTime)
      .Field("dynamicInterstitialCoolDownTime", &S::dynamicInterstitialCoolDownTime)
      .Field("maxLeaderboardAllowScore", &S::maxLeaderboardAllowScore)
      .Field("recommededVersion", &S::recommededVersion)
      .Field("secondsUntilRoomExpires", &S::secondsUntilRoomExpires)
      .Field("bannedVersions", &S::bannedVersions)
      .Field("showedChinaPrompt", &S::showedChinaPrompt)
      .Field("coinDoublerStartTime", &S::coinDoublerStartTime)
      .Field("coinDoublerEndTime", &S::coinDoublerEndTime)
      .Field("coinDoublerPurchases", &S::coinDoublerPurchases)
      .Field("privateMatchOfferShown", &S::privateMatchOfferShown)
      .Field("levelSelectOpened", &S::levelSelectOpened)
      .Field("privateMatchRewardAcquired", &S::privateMatchRewardAcquired)
      .Field("upcomingCarBannerShown", &S::upcomingCarBannerShown)
      .Field("advancedVehiclePurchases", &S::advancedVehiclePurchases)
      .Field("roomConfigs", &S::roomConfigs)
      .Field("outrightVehiclePurchased", &S::outrightVehiclePurchased)
      .Field("outrightVehicleUpgraded", &S::outrightVehicleUpgraded)
      .Field("outrightUserTracked", &S::outrightUserTracked)
      .Field("powerupCustomisationEntires", &S::powerupCustomisationEntires)
      .Field("coinOwedToPlayer", &S::coinOwedToPlayer)
      .Field("queuedNotifications", &S::queuedNotifications);
}

PlayerPersistentState& PlayerPersistentState::Load() {
  if (*loadedInstance) return **loadedInstance;
  *loadedInstance = std::make_unique<PlayerPersistentState>();
  App& app = App::Current();
  const Preferences& preferences = app.Part<Preferences>();
  const std::string text = preferences.Has(VersionKey) ? preferences.GetText(StateKey) : "";
  if (!text.empty() && !FromText(text, **loadedInstance)) {
    app.log.Warning("The saved player state cannot be read; a new one begins");
  }
  PowerUpLibrary::AutoPopupPowerupCustomisation(**loadedInstance);
  return **loadedInstance;
}

void PlayerPersistentState::Save() {
  if (!*loadedInstance) return App::Current().log.Warning("Not saving. File not loaded");
  Preferences& preferences = App::Current().Part<Preferences>();
  preferences.SetText(StateKey, ToText(**loadedInstance));
  preferences.SetInt(VersionKey, Version);
  preferences.Flush();
}

OwnedVehicle* PlayerPersistentState::GetOwnedVehicle(std::string_view name) {
  for (OwnedVehicle& owned : ownedVehicles) {
    if (FastCompare(owned.name, name)) return &owned;
  }
  return nullptr;
}

void PlayerPersistentState::SetCoins(int balance) {
  coinsEarned += std::max(0, balance - coins);
  coins = balance;
}

void PlayerPersistentState::SetGems(int balance) {
  gemsEarned += std::max(0, balance - gems);
  gems = balance;
}

const OwnedVehicle& PlayerPersistentState::GetRandomOwnedVehicle() const { return Utils::RandomElement(ownedVehicles); }

int64_t PlayerPersistentState::GetPlayerInfo(std::string_view carName, VehicleController playerType, int prestigePoints,
                                             int score, int privateMatchSlotIndex, uint8_t skinID) const {
  if (skinID == 255) skinID = ChooseSkin(carName, playerType);
  const int bytes[] = {
      skinID, 0, PrestigeMap::GetLevel(prestigePoints), static_cast<int>(playerType), score, privateMatchSlotIndex};
  int64_t word = 0;
  for (int i = 0; i < 6; ++i) word |= static_cast<int64_t>(static_cast<uint8_t>(bytes[i])) << (8 * i);
  return word;
}

uint8_t PlayerPersistentState::ChooseSkin(std::string_view carName, VehicleController playerType) const {
  if (playerType == VehicleController::Player) {
    for (const OwnedVehicle& owned : ownedVehicles) {
      if (FastCompare(owned.name, carName)) return owned.skin;
    }
  }
  if (playerType != VehicleController::AI) return 0;
  const auto classes = SkinLibrary::ClassificationEnums();
  const int drawn = Utils::IndexWithProb(GameSettings::Instance()->AISkinProbabilities());
  return static_cast<uint8_t>(SkinLibrary::GetRandomSkinByClass(classes.at(drawn)).ID());
}

void PlayerPersistentState::UnpackPlayerInfo(int64_t data, uint8_t& skinID, uint8_t& rank, uint8_t& level,
                                             uint8_t& playerType, uint8_t& score, uint8_t& slotIndex) {
  uint8_t* const bytes[] = {&skinID, &rank, &level, &playerType, &score, &slotIndex};
  for (int i = 0; i < 6; ++i) *bytes[i] = static_cast<uint8_t>(data >> (8 * i));
}

const RoomConfigEntry* PlayerPersistentState::GetRoomConfigEntry(std::string_view mapName) const {
  for (const RoomConfigEntry& entry : roomConfigs) {
    if (FastCompare(entry.mapName, mapName)) return &entry;
  }
  return nullptr;
}

bool PlayerPersistentState::MissionsUnlocked() const {
  const auto settings = GameSettings::Instance();
  return currentRewardTier >= settings->MinRewardTierForMissionUnlock() &&
         deaths >= settings->MinDeathsForMissionUnlock();
}

bool PlayerPersistentState::CoinDoublerBought() const {
  const double now = Utils::CurrentTime();
  return coinDoublerStartTime <= now && now <= coinDoublerEndTime;
}

// Tuning of the prompts, rewards and advert pacing of the menu and the end screen. Held by the root of the screens.
#pragma once

#include <string>
#include <vector>

#include "engine/object/asset.h"

class Description;
class PlayerPersistentState;

class AdaptableSectionSettings : public Asset {
 public:
  static void Describe(Description& d);

  int Version() const { return _version; }
  int ForceFreeGiftMessageMaxTier() const { return _forceFreeGiftMessageMaxTier; }

  // The first threshold above the level in an ascending table; the largest int if there is none.
  static int GetNextValidPrestigeLevel(int prestigeLevel, const std::vector<int>& levels);
  int GetNextFacebookLoginPromptPrestigeLevel(int level) const;
  int GetNextFacebookInvitePromptPrestigeLevel(int level) const;
  int GetNextRateMyAppPromptPrestigeLevel(int level) const;
  void PutOffInterstitial(PlayerPersistentState& state) const;  // after the player has chosen to watch a video

  int freeGiftCountDownThresholdMinutes = 30;
  int freeGiftCountDownShowingPeriodAboveThresholdMinutes = 1;
  float percentOfShowingFreeGiftBelowThreshold = 0.4f;
  float percentOfShowingFreeGiftAboveThreshold = 0.2f;
  float percentOfShowingGachaCountDown = 0.5f;
  int nextMissionCountDownThresholdMinutes = 30;
  int nextMissionCountDownShowingPeriodAboveThresholdMinutes = 10;
  int nextMissionCountDownShowingPeriodBelowThresholdMinutes = 5;
  int freeGiftReactionRoundThreshold = 3;
  float percentOfShowingFreeGiftButtonNoReaction = 0.5f;
  int doubleRewardVideoAvailableThreshold = 2;
  int doubleRewardVideoCooldownMinChance = 7;
  int doubleRewardVideoCooldownMaxChance = 10;
  int gachaReactionRoundThreshold = 3;
  int friendThresholdToPromptToInviteMore = 3;
  std::vector<int> facebookLoginPromptPrestigeLevel{4, 10, 20, 30};
  std::vector<int> facebookInviteDeathLevels{5, 8, 15, 25};
  int deathsForFBHardNotification = 10;
  int prestigeLevelForFBSoftNotification = 2;
  float chanceToShowFBSoftNotifcation = 0.2f;
  int facebookConnectReward = 80;
  int facebookFriendReward = 20;
  int shareReward = 10;
  std::vector<int> rateMyAppPromptPrestigeLevel{3, 7, 12, 17};
  int rateMyAppPopupCoolDown = 3;
  int prestigeLevelToShowInterstitial = 2;
  int maxShowInterstitialCoolDown = 900;
  int interstitialCoolDownAddStep = 60;
  std::string emailAddress;
  std::string emailSubjectAndroid = "Zembrathorn (Android) Feedback";
  std::string emailSubjectIOS = "Zembrathorn (iOS) Feedback";
  std::string emailBodyTemplate;
  int maxFreeGiftShowTimesPerSession = 2;
  int cloudSavingPromptPrestigeLevel = 5;
  std::string upcomingVehicle1;
  std::string upcomingVehicle2;

 private:
  int _version = 1;
  int _forceFreeGiftMessageMaxTier = 3;
};

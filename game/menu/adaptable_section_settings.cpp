#include "game/menu/adaptable_section_settings.h"

#include <algorithm>
#include <limits>

#include "engine/object/describe.h"

REGISTER_TYPE(AdaptableSectionSettings)

void AdaptableSectionSettings::Describe(Description& d) {
  using S = AdaptableSectionSettings;
  d.Field("_version", &S::_version)
      .Field("freeGiftCountDownThresholdMinutes", &S::freeGiftCountDownThresholdMinutes)
      .Field("freeGiftCountDownShowingPeriodAboveThresholdMinutes",
             &S::freeGiftCountDownShowingPeriodAboveThresholdMinutes)
      .Field("percentOfShowingFreeGiftBelowThreshold", &S::percentOfShowingFreeGiftBelowThreshold)
      .Field("percentOfShowingFreeGiftAboveThreshold", &S::percentOfShowingFreeGiftAboveThreshold)
      .Field("percentOfShowingGachaCountDown", &S::percentOfShowingGachaCountDown)
      .Field("nextMissionCountDownThresholdMinutes", &S::nextMissionCountDownThresholdMinutes)
      .Field("nextMissionCountDownShowingPeriodAboveThresholdMinutes",
             &S::nextMissionCountDownShowingPeriodAboveThresholdMinutes)
      .Field("nextMissionCountDownShowingPeriodBelowThresholdMinutes",
             &S::nextMissionCountDownShowingPeriodBelowThresholdMinutes)
      .Field("freeGiftReactionRoundThreshold", &S::freeGiftReactionRoundThreshold)
      .Field("percentOfShowingFreeGiftButtonNoReaction", &S::percentOfShowingFreeGiftButtonNoReaction)
      .Field("doubleRewardVideoAvailableThreshold", &S::doubleRewardVideoAvailableThreshold)
      .Field("doubleRewardVideoCooldownMinChance", &S::doubleRewardVideoCooldownMinChance)
      .Field("doubleRewardVideoCooldownMaxChance", &S::doubleRewardVideoCooldownMaxChance)
      .Field("gachaReactionRoundThreshold", &S::gachaReactionRoundThreshold)
      .Field("friendThresholdToPromptToInviteMore", &S::friendThresholdToPromptToInviteMore)
      .Field("facebookLoginPromptPrestigeLevel", &S::facebookLoginPromptPrestigeLevel)
      .Field("facebookInviteDeathLevels", &S::facebookInviteDeathLevels)
      .Field("deathsForFBHardNotification", &S::deathsForFBHardNotification)
      .Field("prestigeLevelForFBSoftNotification", &S::prestigeLevelForFBSoftNotification)
      .Field("chanceToShowFBSoftNotifcation", &S::chanceToShowFBSoftNotifcation)
      .Field("facebookConnectReward", &S::facebookConnectReward)
      .Field("facebookFriendReward", &S::facebookFriendReward)
      .Field("shareReward", &S::shareReward)
      .Field("rateMyAppPromptPrestigeLevel", &S::rateMyAppPromptPrestigeLevel)
      .Field("rateMyAppPopupCoolDown", &S::rateMyAppPopupCoolDown)
      .Field("_forceFreeGiftMessageMaxTier", &S::_forceFreeGiftMessageMaxTier)
      .Field("prestigeLevelToShowInterstitial", &S::prestigeLevelToShowInterstitial)
      .Field("maxShowInterstitialCoolDown", &S::maxShowInterstitialCoolDown)
      .Field("interstitialCoolDownAddStep", &S::interstitialCoolDownAddStep)
      .Field("emailAddress", &S::emailAddress)
      .Field("emailSubjectAndroid", &S::emailSubjectAndroid)
      .Field("emailSubjectIOS", &S::emailSubjectIOS)
      .Field("emailBodyTemplate", &S::emailBodyTemplate)
      .Field("maxFreeGiftShowTimesPerSession", &S::maxFreeGiftShowTimesPerSession)
      .Field("cloudSavingPromptPrestigeLevel", &S::cloudSavingPromptPrestigeLevel)
      .Field("upcomingVehicle1", &S::upcomingVehicle1)
      .Field("upcomingVehicle2", &S::upcomingVehicle2);
}

int AdaptableSectionSettings::GetNextValidPrestigeLevel(int prestigeLevel, const std::vector<int>& levels) {
  auto next = std::upper_bound(levels.begin(), levels.end(), prestigeLevel);
  return next == levels.end() ? std::numeric_limits<int>::max() : *next;
}

int AdaptableSectionSettings::GetNextFacebookLoginPromptPrestigeLevel(int level) const {
  return GetNextValidPrestigeLevel(level, facebookLoginPromptPrestigeLevel);
}

int AdaptableSectionSettings::GetNextFacebookInvitePromptPrestigeLevel(int level) const {
  return GetNextValidPrestigeLevel(level, facebookInviteDeathLevels);
}

int AdaptableSectionSettings::GetNextRateMyAppPromptPrestigeLevel(int level) const {
  return GetNextValidPrestigeLevel(level, rateMyAppPromptPrestigeLevel);
}

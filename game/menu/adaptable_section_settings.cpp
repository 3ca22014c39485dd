#include "game/menu/adaptable_section_settings.h"

#include <algorithm>
#include <limits>

#include "engine/object/describe.h"
#include "game/profile/player_persistent_state.h"

REGISTER_TYPE(AdaptableSectionSettings)

void AdaptableSectionSettings::Describe(Description& d) {
  using S = AdaptableSectionSettings;
  FIELDS(d, S, _version, freeGiftCountDownThresholdMinutes, freeGiftCountDownShowingPeriodAboveThresholdMinutes,
         percentOfShowingFreeGiftBelowThreshold, percentOfShowingFreeGiftAboveThreshold, percentOfShowingGachaCountDown,
         nextMissionCountDownThresholdMinutes, nextMissionCountDownShowingPeriodAboveThresholdMinutes,
         nextMissionCountDownShowingPeriodBelowThresholdMinutes, freeGiftReactionRoundThreshold,
         percentOfShowingFreeGiftButtonNoReaction, doubleRewardVideoAvailableThreshold,
         doubleRewardVideoCooldownMinChance, doubleRewardVideoCooldownMaxChance, gachaReactionRoundThreshold,
         friendThresholdToPromptToInviteMore, facebookLoginPromptPrestigeLevel, facebookInviteDeathLevels,
         deathsForFBHardNotification, prestigeLevelForFBSoftNotification, chanceToShowFBSoftNotifcation,
         facebookConnectReward, facebookFriendReward, shareReward, rateMyAppPromptPrestigeLevel, rateMyAppPopupCoolDown,
         _forceFreeGiftMessageMaxTier, prestigeLevelToShowInterstitial, maxShowInterstitialCoolDown,
         interstitialCoolDownAddStep, emailAddress, emailSubjectAndroid, emailSubjectIOS, emailBodyTemplate,
         maxFreeGiftShowTimesPerSession, cloudSavingPromptPrestigeLevel, upcomingVehicle1, upcomingVehicle2);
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

void AdaptableSectionSettings::PutOffInterstitial(PlayerPersistentState& state) const {
  const auto least = state.interstitialCoolDownTime;
  auto& present = state.dynamicInterstitialCoolDownTime;
  present = std::clamp(present + interstitialCoolDownAddStep, least, std::max(maxShowInterstitialCoolDown, least));
}

// Names of the end screen's tweens that are stopped individually.
#pragma once

namespace EndScreenTweens {
inline constexpr int CoinCount = 3001, GiftTimer = 3002, VideoSafetyNet = 3003;
inline constexpr const char *GiftCleanUp = "CLEAN_UP_GIFT", *GiftHabits = "hops of the gift";
}  // namespace EndScreenTweens

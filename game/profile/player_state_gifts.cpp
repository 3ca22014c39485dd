// Timed rewards: free gifts, the coin doubler, the reward for sharing.
#include <algorithm>
#include <cmath>

#include "game/core/game_settings.h"
#include "game/core/string_library.h"
#include "game/core/utils.h"
#include "game/profile/cloud_saving.h"
#include "game/profile/iap_settings.h"
#include "game/profile/local_time.h"
#include "game/profile/player_persistent_state.h"

int PlayerPersistentState::RewardFreeGift() {
  const auto settings = GameSettings::Instance();
  const double now = Utils::CurrentUtcTime();
  const double minutes = lastGiftCollectTimeEpochSeconds == -1 ? 0 : (now - lastGiftCollectTimeEpochSeconds) / 60;
  const bool isSuper = std::floor(minutes) >= Utils::ElementAt(settings->GiftNotificationTimersInMinutes(), 3);
  const std::vector<int>& fixed = settings->FixedGiftRewardAmount();
  const int coinsInside = isSuper                                ? settings->SuperGiftRewardAmount().GetRandom()
                          : freeGiftAcquired < std::ssize(fixed) ? fixed.at(freeGiftAcquired)
                                                                 : settings->GiftRewardAmount().GetRandom();
  IncreaseRewardTier(settings->GiftTimersInMinutes());
  SetCoins(coins + coinsInside);
  ++freeGiftAcquired;
  Save();
  CloudSaving::Instance().SaveData();
  return coinsInside;
}

double PlayerPersistentState::IncreaseRewardTier(const std::vector<float>& waitTimeMinutes) {
  currentRewardTier = std::min(currentRewardTier + 1, static_cast<int>(waitTimeMinutes.size()) - 1);
  const double now = Utils::CurrentUtcTime();
  const double next = now + 60 * Utils::ElementAt(waitTimeMinutes, currentRewardTier);
  timeTillNextGiftSerialised = Utils::GetEpochSeconds(next);
  lastGiftCollectTimeEpochSeconds = Utils::GetEpochSeconds(now);
  App::Current().log.Info("Time till next reward " + LocalTimeText(next));
  return next;
}

// Corrects times that were stored while the clock was ahead: they would delay gifts for years, and offers would never
// end.
void PlayerPersistentState::ForgetWrongClock() {
  const int64_t latest = Utils::GetEpochSeconds(Utils::CurrentUtcTime());
  for (int64_t* past :
       {&lastGiftCollectTimeEpochSeconds, &lastPurchaseTime, &startPackShowTime, &lastLimitTimeOfferPurchaseTime}) {
    *past = std::min(*past, latest);
  }
  lastLimitTimeOfferShowTime = std::min(lastLimitTimeOfferShowTime, Utils::GetEpochSeconds(Utils::CurrentTime()));
  const auto& waits = GameSettings::Instance()->GiftTimersInMinutes();
  const double longest = 60 * *std::max_element(waits.begin(), waits.end());
  timeTillNextGiftSerialised =
      std::min(timeTillNextGiftSerialised, Utils::GetEpochSeconds(Utils::CurrentUtcTime() + longest));
  // A doubler that begins in the future was bought while the clock was ahead, or the clock is behind now. In both cases
  // it begins now; and once the clock has reached the time of the purchase, it begins there again.
  const double now = Utils::CurrentTime(), bought = 0.0 + coinDoublerStartTime + coinDoublerMoved;
  const double begin = now >= bought ? bought : std::min(now, Utils::FromEpochSeconds(coinDoublerStartTime));
  if (begin == coinDoublerStartTime) return;
  coinDoublerEndTime = Utils::GetEpochSeconds(begin + coinDoublerEndTime - coinDoublerStartTime);
  coinDoublerStartTime = Utils::GetEpochSeconds(begin);
  coinDoublerMoved = Utils::GetEpochSeconds(bought - coinDoublerStartTime);
}

int PlayerPersistentState::GiftSecondsLeft() const {
  if (timeTillNextGiftSerialised == 0) return 0;
  return std::max(0, static_cast<int>(timeTillNextGiftSerialised - Utils::CurrentUtcTime()));
}

// Shows seconds only in the last ten minutes. Otherwise minutes are rounded up.
std::string PlayerPersistentState::GiftSecondLeftText() const {
  const int seconds = GiftSecondsLeft();
  const int minutes = (seconds + 59) / 60;
  if (seconds < 1 || seconds >= 24 * 3600) return "";
  if (seconds < 60) return StringLibrary::FormatString("free_gift_timer_s", seconds);
  if (seconds < 600) return StringLibrary::FormatString("free_gift_timer_ms", seconds / 60, seconds % 60);
  if (minutes < 60) return StringLibrary::FormatString("free_gift_timer_m", minutes);
  return StringLibrary::FormatString("free_gift_timer_hm", minutes / 60, minutes % 60);
}

void PlayerPersistentState::SetCoinDoublerTime() {
  const double now = Utils::CurrentTime();
  coinDoublerStartTime = Utils::GetEpochSeconds(now);
  coinDoublerEndTime = Utils::GetEpochSeconds(now + 3600.0 * IAPSettings::Instance()->CoinDoublerLastHours());
  coinDoublerMoved = 0;
}

bool PlayerPersistentState::CoinDoublerBought() const {
  const double now = Utils::CurrentTime();
  return coinDoublerStartTime <= now && now <= coinDoublerEndTime;
}

double PlayerPersistentState::CoinDoublerTimeLeft() const {
  return CoinDoublerBought() ? coinDoublerEndTime - Utils::CurrentTime() : 0;
}

bool PlayerPersistentState::IsInCoinDoublerCoolDown() const {
  const double since = Utils::CurrentTime() - coinDoublerEndTime;
  return 0 <= since && since <= 3600.0 * IAPSettings::Instance()->CoinDoublerCoolDownHours();
}

bool PlayerPersistentState::CanRewardShareIncentive() const {
  return IsNewDay(Utils::FromEpochSeconds(lastShareIncentiveReward), Utils::CurrentTime());
}

void PlayerPersistentState::SetShareIncentiveTime() {
  lastShareIncentiveReward = Utils::GetEpochSeconds(Utils::CurrentTime());
}

void PlayerPersistentState::SetPayerType(PayerType type) {
  if (type == PayerType::PayerA) lastPurchaseTime = Utils::GetEpochSeconds(Utils::CurrentUtcTime());
  payerType = type;
}

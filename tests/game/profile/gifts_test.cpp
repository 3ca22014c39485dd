// Timed rewards: gifts, the coin doubler, and reminders.
#include "game/core/game_settings.h"
#include "game/core/utils.h"
#include "game/profile/iap_settings.h"
#include "game/profile/local_notifications.h"
#include "game/profile/player_persistent_state.h"
#include "tests/support/app_test.h"

namespace {

constexpr int Minute = 60, Hour = 3600, Day = 24 * Hour;
constexpr int Noon = 18000 * Day + 12 * Hour;

// The player's clock is two hours ahead of UTC.
class Gifts : public AppTest {
 protected:
  Gifts() : AppTest({}, {.utc = Noon, .zoneMinutes = 120}) {}

  const SerializableNotification& Queued(const std::string& id) {
    for (auto& each : state.queuedNotifications) {
      if (each.id == id) return each;
    }
    throw std::out_of_range(id);
  }

  App::Scope scope{app};
  PlayerPersistentState& state = PlayerPersistentState::Load();
};

}  // namespace

TEST_F(Gifts, AreLargeAtFirstAndAfterALongAbsenceAndComeMoreSeldom) {
  const auto settings = GameSettings::Instance();
  const std::vector<int>& first = settings->FixedGiftRewardAmount();
  const IntRange& later = settings->GiftRewardAmount();
  const std::vector<float>& waits = settings->GiftTimersInMinutes();
  for (size_t i = 0; i < 14; ++i) {
    const int coins = state.RewardFreeGift(), wait = static_cast<int>(waits[std::min(i, waits.size() - 1)]) * Minute;
    EXPECT_TRUE(i < first.size() ? coins == first[i] : later.minInclusive <= coins && coins < later.maxExclusive);
    EXPECT_EQ(state.GiftSecondsLeft(), wait);
    app.Step(wait);
    EXPECT_EQ(state.GiftSecondsLeft(), 0);
  }
  app.Step(15 * Day);
  const int coins = state.RewardFreeGift();
  EXPECT_TRUE(150 <= coins && coins < 180) << coins;
}

TEST_F(Gifts, SayWhenTheNextOneComes) {
  struct {
    int seconds;
    const char* text;
  } const times[] = {{0, ""},         {59, "59 s"},        {90, "1 min 30 s"},  {599, "9 min 59 s"},
                     {601, "11 min"}, {3541, "1 h 0 min"}, {3600, "1 h 0 min"}, {3661, "1 h 2 min"},
                     {86400, ""}};
  for (auto& [seconds, text] : times) {
    state.timeTillNextGiftSerialised = Noon + seconds;
    EXPECT_EQ(state.GiftSecondLeftText(), text) << seconds;
  }
}

TEST_F(Gifts, DoubleCoinsForAWhileWithACooldown) {
  EXPECT_FALSE(state.CoinDoublerBought());
  EXPECT_FALSE(state.IsInCoinDoublerCoolDown());
  state.SetCoinDoublerTime();
  EXPECT_TRUE(state.CoinDoublerBought());
  app.Step(168 * Hour);
  EXPECT_TRUE(state.CoinDoublerBought());
  EXPECT_TRUE(state.IsInCoinDoublerCoolDown());
  app.Step(1);
  EXPECT_FALSE(state.CoinDoublerBought());
  EXPECT_EQ(state.CoinDoublerTimeLeft(), 0);
  app.Step(48 * Hour);
  EXPECT_FALSE(state.IsInCoinDoublerCoolDown());
}

TEST_F(Gifts, AreNotDelayedForYearsByAWrongClock) {
  app.Step(1000.0 * Day);
  state.currentRewardTier = 100;  // beyond the longest wait
  state.RewardFreeGift();
  state.SetCoinDoublerTime();
  for (int64_t* time : {&state.timeTillNextGiftSerialised, &state.coinDoublerStartTime, &state.coinDoublerEndTime}) {
    *time += 1000 * Day;  // as if the clock had been ahead by that much
  }
  PlayerPersistentState::Update();
  EXPECT_EQ(state.GiftSecondsLeft(), GameSettings::Instance()->GiftTimersInMinutes().back() * Minute);
  EXPECT_EQ(state.CoinDoublerTimeLeft(), 168 * Hour);
  app.Step(Hour);
  PlayerPersistentState::Update();
  EXPECT_EQ(state.CoinDoublerTimeLeft(), 167 * Hour);
}

TEST_F(Gifts, TimesInTheFutureAreSetToNow) {
  int64_t* const moments[] = {&state.lastPurchaseTime, &state.startPackShowTime, &state.lastLimitTimeOfferPurchaseTime,
                              &state.lastLimitTimeOfferShowTime};
  for (int64_t* moment : moments) *moment = Noon + 400 * Day;
  PlayerPersistentState::Update();
  for (int64_t* moment : moments) EXPECT_EQ(*moment, Noon + (moment == moments[3] ? 2 * Hour : 0));
}

TEST_F(Gifts, OutlastAClockThatWasBehindForOneStart) {
  state.SetCoinDoublerTime();
  for (const int shift : {1000 * Day, -1000 * Day}) {  // moving the times has the same effect as moving the clock
    state.coinDoublerStartTime += shift;
    state.coinDoublerEndTime += shift;
    PlayerPersistentState::Update();
    EXPECT_EQ(state.CoinDoublerTimeLeft(), 168 * Hour);
  }
}

TEST_F(Gifts, RewardSharingOncePerLocalDay) {
  EXPECT_TRUE(state.CanRewardShareIncentive());
  state.SetShareIncentiveTime();
  app.Step(10 * Hour - 1);
  EXPECT_FALSE(state.CanRewardShareIncentive());
  app.Step(1);  // local midnight, two hours before midnight UTC
  EXPECT_TRUE(state.CanRewardShareIncentive());
  state.lastShareIncentiveReward += Day;  // the clock was set back
  EXPECT_FALSE(state.CanRewardShareIncentive());
  state.lastShareIncentiveReward += 40 * Day;  // the clock had been wrong
  EXPECT_TRUE(state.CanRewardShareIncentive());
}

TEST_F(Gifts, SendNoRemindersAtNight) {
  for (auto [hour, minute, expected] :
       {std::tuple{4, 15, 7}, {6, 59, 7}, {7, 0, 7}, {21, 59, 21}, {22, 10, 30}, {23, 40, 30}}) {
    const int midnight = 18000 * Day - 2 * Hour;
    EXPECT_EQ(PlayerPersistentState::GetReasonableTime(midnight + hour * Hour + minute * Minute),
              midnight + expected * Hour + minute * Minute)
        << hour;
  }
}

TEST_F(Gifts, RemindersKeepTheirDistance) {
  state.RewardFreeGift();
  state.RewardFreeGift();
  state.QueueGiftNotifications();
  EXPECT_TRUE(state.queuedNotifications.empty()) << "too early";
  state.RewardFreeGift();
  state.QueueGiftNotifications();
  ASSERT_EQ(state.queuedNotifications.size(), 6u);
  EXPECT_EQ(Queued("G1").fireDateEpochSeconds, Noon + 10 * Minute);
  EXPECT_EQ(Queued("G1").badgeCount, 1);
  EXPECT_EQ(Queued("G2").fireDateEpochSeconds, Noon + Day);

  for (int i = 0; i < 2; ++i) {
    state.queuedMissions.push_back(std::make_shared<QueuedMission>());
    EXPECT_FALSE(state.QueueMissionNotification());
    state.queuedMissions.back()->done = true;
    state.queuedMissions.back()->timeFinishedEpochSeconds = Noon + i;
  }
  EXPECT_TRUE(state.QueueMissionNotification());
  EXPECT_EQ(Queued("M1").fireDateEpochSeconds, Noon + 1 + 1410 * Minute);
  EXPECT_EQ(Queued("G2").fireDateEpochSeconds, Noon + Day + 16 * Hour) << "eight hours later, after the night";
}

TEST_F(Gifts, RemindOnlyWhileTheGameIsClosed) {
  struct Device : ILocalNotifications {
    explicit Device(std::vector<std::string>& scheduled) : scheduled(scheduled) {}
    void Register(int) override {}
    int EnabledKinds() const override { return Alert; }
    std::string Schedule(LocalNotification one) override { return scheduled.emplace_back(one.id); }
    void Cancel(const std::string& uuid) override { std::erase(scheduled, uuid); }
    void CancelAll() override { scheduled.clear(); }
    std::vector<std::string>& scheduled;
  };
  std::vector<std::string> scheduled;
  LocalNotifications::Use(std::make_unique<Device>(scheduled));
  state.ScheduleNotification("past", "", "", Noon, NotificationType::Mission, 0);
  state.ScheduleNotification("G1", "", "", Noon + 1, NotificationType::FreeGift, 0);
  state.ScheduleNotification("M1", "", "", Noon + 1, NotificationType::Mission, 0);
  PlayerPersistentState::SendNotifications();
  EXPECT_EQ(scheduled, (std::vector<std::string>{"G1", "M1"}));
  EXPECT_EQ(state.queuedNotifications.size(), 2u);
  state.ClearNotificationGroupByID(NotificationType::Mission);
  EXPECT_EQ(scheduled, std::vector<std::string>{"G1"});
  PlayerPersistentState::PauseNotifications();
  EXPECT_TRUE(scheduled.empty());
  state.disabledNotifications = true;
  PlayerPersistentState::SendNotifications();
  EXPECT_TRUE(scheduled.empty());
}

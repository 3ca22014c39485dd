// Reminders of gifts and missions. They are handed to the device whenever the game leaves the foreground, and taken
// back when it returns.
#include <algorithm>
#include <cmath>

#include "game/core/game_settings.h"
#include "game/core/string_library.h"
#include "game/core/utils.h"
#include "game/profile/local_notifications.h"
#include "game/profile/local_time.h"
#include "game/profile/player_persistent_state.h"

namespace {

constexpr double Hour = 3600;

void Tell(const std::string& text) { App::Current().log.Info(text); }

const SerializableNotification* Find(const std::vector<SerializableNotification>& queue, std::string_view id) {
  const auto found = std::find_if(queue.begin(), queue.end(), [&](const auto& each) { return each.id == id; });
  return found == queue.end() ? nullptr : &*found;
}

// Two reminders in one hour would be a nuisance.
bool IsNear(const SerializableNotification* notification, double utc) {
  return notification && std::abs(notification->fireDateEpochSeconds - utc) < Hour;
}

// Postpones the gift's reminder, to keep it apart from the mission's.
double AfterConflict(double utc) {
  Tell("Adding time to G2 because of conflict with M1");
  return PlayerPersistentState::GetReasonableTime(utc + 8 * Hour);
}

}  // namespace

bool SerializableNotification::Send(double currentTimeUTC) {
  if (fireDateEpochSeconds <= currentTimeUTC) {
    Tell("Notification too old to send " + ToString());
    return false;
  }
  notificationUUID = LocalNotifications::Instance().Schedule({.id = id,
                                                              .title = header,
                                                              .body = message,
                                                              .actionText = "play",
                                                              .badgeCount = badgeCount,
                                                              .fireTime = ToLocalTime(fireDateEpochSeconds)});
  if (!notificationUUID.empty()) sent = true;
  return true;
}

void SerializableNotification::Cancel() {
  if (!notificationUUID.empty()) LocalNotifications::Instance().Cancel(std::exchange(notificationUUID, ""));
}

std::string SerializableNotification::ToString() const {
  return "id:" + id + "\tfireDate:" + LocalTimeText(fireDateEpochSeconds) + "\t" + NameOf(notificationType);
}

bool PlayerPersistentState::AllowNotifications() const {
  constexpr int Wanted = ILocalNotifications::Badge | ILocalNotifications::Alert;
  return !disabledNotifications && (LocalNotifications::Instance().EnabledKinds() & Wanted) != 0;
}

void PlayerPersistentState::RegisterForNotifications() {
  LocalNotifications::Instance().Register(ILocalNotifications::Badge | ILocalNotifications::Alert);
  disabledNotifications = false;
}

void PlayerPersistentState::ClearNotificationGroupByID(NotificationType type) {
  Tell("Clearing notifications of type " + NameOf(type));
  std::erase_if(queuedNotifications, [&](SerializableNotification& notification) {
    if (notification.notificationType != type) return false;
    notification.Cancel();
    return true;
  });
}

void PlayerPersistentState::ScheduleNotification(const std::string& id, const std::string& message,
                                                 const std::string& header, double utcTime, NotificationType type,
                                                 int badgeCount) {
  queuedNotifications.push_back({.header = header,
                                 .message = message,
                                 .fireDateEpochSeconds = Utils::GetEpochSeconds(utcTime),
                                 .notificationType = type,
                                 .id = id,
                                 .badgeCount = badgeCount});
  Tell("Scheduling notification for " + LocalTimeText(utcTime) + " time now is " +
       LocalTimeText(Utils::CurrentUtcTime()) + ".");
}

double PlayerPersistentState::GetReasonableTime(double utcTime) {
  const int hour = LocalHour(utcTime);
  if (hour > 6 && hour <= 21) return utcTime;
  const double moved = utcTime + (hour <= 6 ? 7 - hour : 30 - hour) * Hour;
  Tell((hour <= 6 ? "Too early for notifcation new time is " : "Too late for notifcation new time is ") +
       LocalTimeText(moved));
  return moved;
}

void PlayerPersistentState::QueueGiftNotifications() {
  const auto settings = GameSettings::Instance();
  if (freeGiftAcquired < settings->NotificationOptInFreeGiftThreshold()) {
    return Tell("We haven't reached the threshold to send notifications for gifts");
  }
  ClearNotificationGroupByID(NotificationType::FreeGift);
  const double now = Utils::CurrentUtcTime();
  const double next =
      timeTillNextGiftSerialised != 0
          ? timeTillNextGiftSerialised
          : now + 60 * Utils::GetIndexClamped(settings->GiftTimersInMinutes(), std::max(0, currentRewardTier));
  const double last = lastGiftCollectTimeEpochSeconds == -1 ? now : lastGiftCollectTimeEpochSeconds;
  const std::string header = StringLibrary::GetString("zembrathorn");
  const auto schedule = [&](const std::string& id, const std::string& text, double time, int badgeCount) {
    ScheduleNotification(id, StringLibrary::GetString(text), header, time, NotificationType::FreeGift, badgeCount);
  };
  schedule("G1", "not_free_gift_a", next, 1);
  const char* const texts[] = {"not_free_gift_b", "not_free_gift_c", "not_free_gift_d", "not_free_gift_e",
                               "not_free_gift_f"};
  for (int i = 0; i < std::ssize(texts); ++i) {
    double time = GetReasonableTime(last + 60.0 * Utils::ElementAt(settings->GiftNotificationTimersInMinutes(), i));
    if (i == 0 && IsNear(Find(queuedNotifications, "M1"), time)) time = AfterConflict(time);
    schedule("G" + std::to_string(i + 2), texts[i], time, 0);
  }
}

bool PlayerPersistentState::QueueMissionNotification() {
  ClearNotificationGroupByID(NotificationType::Mission);
  int done = 0;
  int64_t last = 0;
  for (auto& mission : queuedMissions) {
    if (!mission->done) continue;
    ++done;
    last = std::max(last, mission->timeFinishedEpochSeconds);
  }
  if (done < 2) return false;
  Tell("We have completed two missions. Last mission finished was " + LocalTimeText(last));
  const std::vector<int>& minutes = GameSettings::Instance()->MissionNotifcationTimersInMinutes();
  const double first = GetReasonableTime(last + 60.0 * Utils::ElementAt(minutes, 0));
  const double second = GetReasonableTime(last + 60.0 * Utils::ElementAt(minutes, 1));
  const auto schedule = [&](const char* id, const char* text, double time) {
    ScheduleNotification(id, StringLibrary::GetString(text), "New Daily Missions", time, NotificationType::Mission, 0);
  };
  schedule("M1", "not_mission_a", first);
  schedule("M2", "not_mission_b", second);
  for (SerializableNotification& gift : queuedNotifications) {
    if (gift.id != "G2" || !IsNear(&gift, first)) continue;
    gift.Cancel();
    gift.fireDateEpochSeconds = Utils::GetEpochSeconds(AfterConflict(gift.fireDateEpochSeconds));
  }
  return true;
}

void PlayerPersistentState::SendNotifications() {
  PlayerPersistentState& state = Load();
  if (!state.AllowNotifications()) return;
  const double now = Utils::CurrentUtcTime();
  LocalNotifications::Instance().CancelAll();
  std::erase_if(state.queuedNotifications, [&](SerializableNotification& each) { return !each.Send(now); });
}

void PlayerPersistentState::PauseNotifications() { LocalNotifications::Instance().CancelAll(); }

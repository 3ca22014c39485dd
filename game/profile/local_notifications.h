// Reminders that the device shows while the game is closed.
#pragma once

#include <memory>
#include <string>

#include "engine/object/event.h"
#include "game/core/service.h"

class Description;

struct LocalNotification {
  static void Describe(Description& d);
  std::string uuid;  // given by the device
  std::string id;    // chosen by the game, to recognise the notification when the player opens it
  std::string title, body, actionText;
  int badgeCount = 0;
  double fireTime = 0;  // seconds since 1970 on the local clock
};

class ILocalNotifications {
 public:
  static constexpr int Badge = 1, Sound = 2, Alert = 4;  // bit mask of kinds

  virtual ~ILocalNotifications() = default;
  static std::unique_ptr<ILocalNotifications> OfDevice();

  virtual void Register(int kinds) = 0;  // asks the player for permission
  virtual int EnabledKinds() const = 0;
  virtual std::string Schedule(LocalNotification notification) = 0;  // returns its uuid; empty on failure
  virtual void Cancel(const std::string& uuid) = 0;
  virtual void CancelAll() = 0;

  Event<const LocalNotification&> onLaunched;  // the player opened the game from it
};

class LocalNotifications : public Service<ILocalNotifications> {};

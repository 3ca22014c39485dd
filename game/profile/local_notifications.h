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
  std::string id;    // of the game: tells which one it was when the player comes through it
  std::string title, body, actionText;
  int badgeCount = 0;
  double fireTime = 0;  // seconds since 1970 on the local clock
};

class ILocalNotifications {
 public:
  static constexpr int Badge = 1, Sound = 2, Alert = 4;  // kinds, as a mask

  virtual ~ILocalNotifications() = default;
  static std::unique_ptr<ILocalNotifications> OfDevice();

  virtual void Register(int kinds) = 0;  // asks the player
  virtual int EnabledKinds() const = 0;
  virtual std::string Schedule(LocalNotification notification) = 0;  // its uuid; empty when it failed
  virtual void Cancel(const std::string& uuid) = 0;
  virtual void CancelAll() = 0;

  Event<const LocalNotification&> onLaunched;  // the game was opened from it
};

class LocalNotifications : public Service<ILocalNotifications> {};

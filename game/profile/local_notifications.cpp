#include "game/profile/local_notifications.h"

#include <algorithm>
#include <fstream>

#include "engine/object/app.h"
#include "engine/object/record_text.h"

void LocalNotification::Describe(Description& d) {
  using N = LocalNotification;
  FIELDS(d, N, uuid, id, title, body, actionText, badgeCount, fireTime);
}

namespace {

struct Schedules {
  static void Describe(Description& d) { FIELDS(d, Schedules, notifications); }
  std::vector<LocalNotification> notifications;
};

// A desktop shows no notifications of a closed game. They are written to a file beside the preferences, from which
// another program can show them.
class NotificationFile : public ILocalNotifications {
 public:
  void Register(int) override {}
  int EnabledKinds() const override { return Badge | Alert; }

  std::string Schedule(LocalNotification notification) override {
    notification.uuid = notification.id + "-" + std::to_string(++_scheduled);
    _schedules.notifications.push_back(notification);
    return Write() ? notification.uuid : "";
  }
  void Cancel(const std::string& uuid) override {
    std::erase_if(_schedules.notifications, [&](const LocalNotification& each) { return each.uuid == uuid; });
    Write();
  }
  void CancelAll() override {
    _schedules.notifications.clear();
    Write();
  }

 private:
  bool Write() const {
    const std::string& folder = App::Current().Settings().preferences;
    return folder.empty() || (std::ofstream(folder + "/notifications.json") << ToText(_schedules)).flush().good();
  }

  Schedules _schedules;
  int _scheduled = 0;
};

}  // namespace

std::unique_ptr<ILocalNotifications> ILocalNotifications::OfDevice() { return std::make_unique<NotificationFile>(); }

// Writes analytics events to a log file beside the player's state, one line of JSON each. When the file has become
// long, it is renamed and a new one begins (log rotation).
#include <filesystem>
#include <fstream>

#include "engine/object/app.h"
#include "engine/object/record_text.h"
#include "game/profile/services/analytics_services.h"
#include "game/profile/services/service_settings.h"

namespace {

constexpr uintmax_t MaxFile = 1024 * 1024;

class EventLog : public IAnalyticsServices {
 public:
  void StartEvents(const std::string&, const std::string&, const std::string&) override {}
  void StartAttribution(const std::string&, const std::string&) override {}
  std::string MissingForAppAnalytics() const override { return ""; }
  void MendAppAnalytics(Callback<>) override {}
  void EnableAppAnalytics() override {}
  void SetUserProperty(const std::string& name, const std::string& value) override {
    LogEvent(IAnalyticsTrackable::AppAnalytics, "", {{name, value}});
  }

  void LogEvent(const char* service, const std::string& eventName, const EventParameters& parameters) override {
    const App& app = App::Current();
    if (app.Settings().preferences.empty()) return;
    Table line{{"time", static_cast<int64_t>(app.clock.Utc())}, {"to", service}, {"event", eventName}};
    Table written;
    for (auto& [name, value] : parameters) written.Set(name, value);
    line.Set("parameters", written);

    const std::string file = app.Settings().preferences + "/events.log";
    std::error_code failed;
    if (std::filesystem::file_size(file, failed) > MaxFile && !failed) {
      std::filesystem::rename(file, file + ".old", failed);
    }
    std::ofstream(file, std::ios::app) << ToText(Value(line)) << '\n';
  }
};

}  // namespace

std::unique_ptr<IAnalyticsServices> IAnalyticsServices::OfDevice() {
  return ChooseService<IAnalyticsServices, EventLog>();
}

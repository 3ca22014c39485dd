// Sends analytics events to the outside services. The facade in analytics_tracker_new.h defines the events; an
// implementation knows the services.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "game/core/service.h"

class GameSettings;

using EventParameters = std::vector<std::pair<std::string, std::string>>;  // in the order in which they are reported

class IAnalyticsTrackable {
 public:
  // Names of the services, for the filters that say where an event goes.
  static constexpr const char* Events = "events";
  static constexpr const char* AppAnalytics = "appanalytics";
  static constexpr const char* Attribution = "attribution";
  using Filter = std::span<const char* const>;

  virtual ~IAnalyticsTrackable() = default;
  static std::unique_ptr<IAnalyticsTrackable> OfDevice();

  // Sets the user property `group` first, then logs the event.
  virtual void LogEvent(const std::string& eventName, const std::string& group, const std::string& property) = 0;
  virtual void LogEvent(const std::string& eventName, Filter filter) = 0;
  // The caller reuses the parameters after the call, so an implementation must copy them.
  virtual void LogEvent(const std::string& eventName, const EventParameters& parameters, Filter filter) = 0;
  virtual void Init(const GameSettings& settings, bool firstSession) = 0;
};

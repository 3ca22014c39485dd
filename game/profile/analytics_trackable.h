// What carries the game's reports to the outside. The facade in analytics_tracker_new.h knows the events; an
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
  // Names of services, by which an event says where it goes.
  static constexpr const char* Events = "events";
  static constexpr const char* AppAnalytics = "appanalytics";
  static constexpr const char* Attribution = "attribution";
  using Filter = std::span<const char* const>;

  virtual ~IAnalyticsTrackable() = default;
  static std::unique_ptr<IAnalyticsTrackable> OfDevice();

  // The event after the player was put into a group of this name.
  virtual void LogEvent(const std::string& eventName, const std::string& group, const std::string& property) = 0;
  virtual void LogEvent(const std::string& eventName, Filter filter) = 0;
  // The parameters are another event's when the call has ended.
  virtual void LogEvent(const std::string& eventName, const EventParameters& parameters, Filter filter) = 0;
  virtual void Init(const GameSettings& settings, bool firstSession) = 0;
};

// Interface of the three analytics services. They copy what they are given.
#pragma once

#include <memory>
#include <string>

#include "engine/object/event.h"
#include "game/core/service.h"
#include "game/profile/analytics_trackable.h"

class IAnalyticsServices {
 public:
  virtual ~IAnalyticsServices() = default;
  static std::unique_ptr<IAnalyticsServices> OfDevice();

  // A service starts only if its keys are given.
  virtual void StartEvents(const std::string& version, const std::string& keyIOS, const std::string& keyAndroid) = 0;
  virtual void StartAttribution(const std::string& developerKey, const std::string& applicationId) = 0;

  // App analytics may need something that is missing on the device. Installing it takes a while.
  virtual std::string MissingForAppAnalytics() const = 0;  // empty: nothing
  virtual void MendAppAnalytics(Callback<> done) = 0;
  virtual void EnableAppAnalytics() = 0;
  virtual void SetUserProperty(const std::string& name, const std::string& value) = 0;

  virtual void LogEvent(const char* service, const std::string& eventName, const EventParameters& parameters) = 0;
};

class AnalyticsServices : public Service<IAnalyticsServices> {};

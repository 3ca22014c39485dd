// Limits for good, bad and unusable connections, and the names of the regions: the library
// "Libraries/network-settings". Pings are in milliseconds, times in seconds.
#pragma once

#include <string>
#include <vector>

#include "engine/math/colour.h"
#include "engine/network/relay_settings.h"
#include "game/core/script_library.h"

class Description;

// Of the connection to a server, before a match.
enum class LineQuality { Good, Fair, Bad, Unmeasured };

class NetworkSettings : public ScriptLibrary<NetworkSettings> {
 public:
  static constexpr const char* LibraryName = "Libraries/network-settings";
  static void Describe(Description& d);

  struct RegionNameMapping {
    static void Describe(Description& d);
    CloudRegionCode code = CloudRegionCode::none;
    std::string nameLocTag;
  };
  static std::string GetHumanReadableRegion(CloudRegionCode code);

  int TotalTrackingSeconds() const { return _totalTrackingSeconds; }
  // Upper limits of Healthy, Warning and Bad; higher pings are SuperBad.
  const std::vector<int>& ConnectionQualityThreshold() const { return _connectionQualityThreshold; }
  const std::vector<int>& ConnectionQualityPreGame() const { return _connectionQualityPreGame; }
  const std::vector<Colour>& QualityColors() const { return _qualityColors; }
  LineQuality QualityOf(int ping) const;  // negative: it has not been measured
  const Colour& ColourOf(LineQuality quality) const { return _qualityColors.at(static_cast<size_t>(quality)); }
  // How long a Bad (index 1) and a SuperBad (index 2) connection is tolerated.
  const std::vector<float>& ForceLeaveThresholdConnectionQuality() const {
    return _forceLeaveThresholdConnectionQuality;
  }
  const std::vector<float>& ForceLeaveThresholdConnectionQualityPrivateMatch() const {
    return _forceLeaveThresholdConnectionQualityPrivateMatch;
  }
  int BadPingTime() const { return _badPingTime; }
  int HealthPingTime() const { return _healthPingTime; }
  int ForceLeaveThreshold() const { return _forceLeaveThreshold; }  // a longer pause ends the online match
  int SinglerPlayerPingThresholdInMenu() const { return _singlerPlayerPingThresholdInMenu; }
  int AveragePingSampleTime() const { return _averagePingSampleTime; }

 private:
  int _totalTrackingSeconds = 10;
  std::vector<int> _connectionQualityThreshold{250, 350, 600};
  std::vector<int> _connectionQualityPreGame{250, 320};
  std::vector<Colour> _qualityColors{{0, 1, 0, 1}, {2, 0.92156863f, 0.015686275f, 2}, {1, 0, 0, 1}, {0, 0, 0, 1}};
  std::vector<float> _forceLeaveThresholdConnectionQuality{0, 5, 1};
  std::vector<float> _forceLeaveThresholdConnectionQualityPrivateMatch{0, 5, 5};
  int _badPingTime = 1;
  int _healthPingTime = 1;
  int _forceLeaveThreshold = 5;
  int _singlerPlayerPingThresholdInMenu = 325;
  int _averagePingSampleTime = 5;
  std::vector<RegionNameMapping> _mappings;
};

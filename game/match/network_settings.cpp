#include "game/match/network_settings.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "game/core/string_library.h"

REGISTER_TYPE(NetworkSettings)

void NetworkSettings::Describe(Description& d) {
  using S = NetworkSettings;
  FIELDS(d, S, _totalTrackingSeconds, _connectionQualityThreshold, _connectionQualityPreGame, _qualityColors,
         _forceLeaveThresholdConnectionQuality, _forceLeaveThresholdConnectionQualityPrivateMatch, _badPingTime,
         _healthPingTime, _forceLeaveThreshold, _singlerPlayerPingThresholdInMenu, _averagePingSampleTime, _mappings);
}

void NetworkSettings::RegionNameMapping::Describe(Description& d) { FIELDS(d, RegionNameMapping, code, nameLocTag); }

std::string NetworkSettings::GetHumanReadableRegion(CloudRegionCode code) {
  for (const RegionNameMapping& mapping : Instance()->_mappings) {
    if (mapping.code == code) return StringLibrary::GetString(mapping.nameLocTag);
  }
  return std::string(NameOf(code));
}

LineQuality NetworkSettings::QualityOf(int ping) const {
  if (ping < 0) return LineQuality::Unmeasured;
  const auto limit = std::ranges::upper_bound(_connectionQualityPreGame, ping);
  return static_cast<LineQuality>(limit - _connectionQualityPreGame.begin());
}

#include "game/match/network_settings.h"

#include "engine/object/describe.h"
#include "game/core/string_library.h"

REGISTER_TYPE(NetworkSettings)

void NetworkSettings::Describe(Description& d) {
  using S = NetworkSettings;
  d.Field("_totalTrackingSeconds", &S::_totalTrackingSeconds)
      .Field("_connectionQualityThreshold", &S::_connectionQualityThreshold)
      .Field("_connectionQualityPreGame", &S::_connectionQualityPreGame)
      .Field("_qualityColors", &S::_qualityColors)
      .Field("_forceLeaveThresholdConnectionQuality", &S::_forceLeaveThresholdConnectionQuality)
      .Field("_forceLeaveThresholdConnectionQualityPrivateMatch", &S::_forceLeaveThresholdConnectionQualityPrivateMatch)
      .Field("_badPingTime", &S::_badPingTime)
      .Field("_healthPingTime", &S::_healthPingTime)
      .Field("_forceLeaveThreshold", &S::_forceLeaveThreshold)
      .Field("_singlerPlayerPingThresholdInMenu", &S::_singlerPlayerPingThresholdInMenu)
      .Field("_averagePingSampleTime", &S::_averagePingSampleTime)
      .Field("_mappings", &S::_mappings);
}

void NetworkSettings::RegionNameMapping::Describe(Description& d) {
  d.Field("code", &RegionNameMapping::code).Field("nameLocTag", &RegionNameMapping::nameLocTag);
}

std::string NetworkSettings::GetHumanReadableRegion(CloudRegionCode code) {
  for (const RegionNameMapping& mapping : Instance()->_mappings) {
    if (mapping.code == code) return StringLibrary::GetString(mapping.nameLocTag);
  }
  return std::string(NameOf(code));
}

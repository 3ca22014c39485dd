#include "engine/network/relay_settings.h"

#include <algorithm>

#include "engine/network/relay_client.h"
#include "engine/object/describe.h"

void RelaySettings::Server::Describe(Description& d) {
  d.Field("region", &Server::region).Field("address", &Server::address);
}
void RelaySettings::Describe(Description& d) {
  d.Field("preferredRegion", &RelaySettings::preferredRegion).Field("servers", &RelaySettings::servers);
}
REGISTER_TYPE(RelaySettings)

std::string RelaySettings::AddressOf(CloudRegionCode region) const {
  auto found = std::find_if(servers.begin(), servers.end(), [&](const Server& one) { return one.region == region; });
  if (found != servers.end()) return found->address;
  return servers.empty() ? "" : servers.front().address;
}

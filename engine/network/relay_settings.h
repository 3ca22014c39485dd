// Addresses of the relay servers, one for each region. A data asset.
#pragma once

#include <string>
#include <vector>

#include "engine/object/asset.h"
#include "engine/object/enum.h"

class Description;

enum class CloudRegionCode : int { eu, us, asia, jp, none, au, usw, sa, cae, kr, in, cn };
inline const EnumMembers& MembersOf(CloudRegionCode) {
  static const EnumMembers members{{"eu", 0},  {"us", 1}, {"asia", 2}, {"jp", 3}, {"none", 4}, {"au", 5},
                                   {"usw", 6}, {"sa", 7}, {"cae", 8},  {"kr", 9}, {"in", 10},  {"cn", 11}};
  return members;
}

class RelaySettings : public Asset {
 public:
  struct Server {
    CloudRegionCode region = CloudRegionCode::none;
    std::string address;  // "host:port"
    static void Describe(Description& d);
  };
  static void Describe(Description& d);

  std::string AddressOf(CloudRegionCode region) const;  // the first server's if the region has none

  CloudRegionCode preferredRegion = CloudRegionCode::eu;
  std::vector<Server> servers;
};

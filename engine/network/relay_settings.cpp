#include "engine/network/relay_settings.h"

#include <algorithm>

#include "engine/content/assets.h"
#include "engine/device/preferences.h"
#include "engine/network/relay_client.h"
#include "engine/network/relay_link.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"

namespace {

constexpr const char* BestRegionKey = "BestRegion";  // in the preferences

}  // namespace

void RelaySettings::Server::Describe(Description& d) { FIELDS(d, Server, region, address); }
void RelaySettings::Describe(Description& d) { FIELDS(d, RelaySettings, preferredRegion, servers); }
REGISTER_TYPE(RelaySettings)

std::string RelaySettings::AddressOf(CloudRegionCode region) const {
  auto found = std::find_if(servers.begin(), servers.end(), [&](const Server& one) { return one.region == region; });
  if (found != servers.end()) return found->address;
  return servers.empty() ? "" : servers.front().address;
}

// ---- Choice of the server

RelaySettings& RelayClient::Settings() {
  if (!_settings) _settings = _app.Part<Assets>().Load<RelaySettings>("network/relays");
  return _settings ? *_settings : _noSettings;
}
void RelayClient::SetServer(std::string address) { _server = std::move(address); }
void RelayClient::UseChinaServer(bool on) { _china = on; }
CloudRegionCode RelayClient::RegionCode() {
  const int64_t best = _app.Part<Preferences>().GetInt(BestRegionKey, static_cast<int>(CloudRegionCode::none));
  const auto region = static_cast<CloudRegionCode>(best);
  return region == CloudRegionCode::none ? Settings().preferredRegion : region;
}
void RelayClient::ChooseRegion(CloudRegionCode region) {
  _app.Part<Preferences>().SetInt(BestRegionKey, static_cast<int>(region));
  _app.Part<Preferences>().Flush();
}
std::string RelayClient::Address() {
  if (!_server.empty()) return _server;
  return Settings().AddressOf(_china ? CloudRegionCode::cn : RegionCode());
}

// ---- Ping of a region

void RelayClient::MeasureRegion(CloudRegionCode region, Callback<int> answer) {
  std::unique_ptr<RelayLink> link = MakeLink(_server.empty() ? Settings().AddressOf(region) : _server);
  const double now = link->Now();
  _measurements.push_back({std::move(link), now, now, std::move(answer)});
}

void RelayClient::ServeMeasurements() {
  std::vector<std::pair<Callback<int>, int>> answers;
  std::erase_if(_measurements, [&](Measurement& one) {
    one.link->Serve();
    one.link->Flush();
    const double now = one.link->Now(), lastServed = std::exchange(one.lastServed, now);
    const RelayLink::Status status = one.link->GetStatus();
    const bool isLost = status == RelayLink::Status::Closed || now - one.since > RelayLink::Patience;
    if (status == RelayLink::Status::Connecting && !isLost) return false;
    const double answered = (lastServed + now) / 2;  // it arrived between two polls
    answers.emplace_back(std::move(one.answer), isLost ? -1 : static_cast<int>((answered - one.since) * 1000));
    return true;
  });
  for (auto& [answer, milliseconds] : answers) answer(milliseconds);
}

#include "game/match/network_time_synchroniser.h"

#include <algorithm>

#include "engine/math/scalar.h"
#include "engine/network/network_view.h"
#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"

REGISTER_TYPE(NetworkTimeSynchroniser)

const EnumMembers& MembersOf(NetworkTimeSynchroniser::ClampMode) {
  static const EnumMembers members{{"None", 0}, {"Repeat", 1}, {"PingPong", 2}, {"ClampForever", 3}};
  return members;
}

void NetworkTimeSynchroniser::Describe(Description& d) {
  using N = NetworkTimeSynchroniser;
  FIELDS(d, N, _onTimeSynced, _maxLength, _clampMode, _randomOffset);
  d.Order({.frame = -20});  // before the components that it sets
}

void NetworkTimeSynchroniser::OnStart() {
  const auto* view = GetObject().Find<NetworkView>();
  _randomOffset = Random(view ? view->Id() : 0).Range(0.0f, _randomOffset);  // the same on every peer
}

void NetworkTimeSynchroniser::OnJoinedRoom() {
  const RelayClient& client = GetApp().Part<RelayClient>();
  if (!client.Room()) return;
  // The modulo is computed in double: after days, the clock exceeds the precision of a float.
  const double time = client.Time() + _randomOffset;
  switch (_clampMode) {
    case ClampMode::None:
      return _onTimeSynced(static_cast<float>(time));
    case ClampMode::Repeat:
      return _onTimeSynced(Repeat(time, _maxLength));
    case ClampMode::PingPong:
      return _onTimeSynced(PingPong(time, _maxLength));
    case ClampMode::ClampForever:
      return _onTimeSynced(static_cast<float>(std::clamp<double>(time, 0, _maxLength)));
  }
}

void NetworkTimeSynchroniser::OnFrame() {
  const float time = Repeat(GetApp().Part<RelayClient>().Time() + _randomOffset, _maxLength);
  if (std::exchange(_lastNetworkTime, time) != time) OnJoinedRoom();
}

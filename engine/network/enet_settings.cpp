#include "engine/network/enet_settings.h"

#include <enet/enet.h>

#include <algorithm>
#include <utility>

void SetUpPeer(ENetPeer& peer) {
  // We measure patience ourselves: ENet counts acknowledgements alone.
  enet_peer_timeout(&peer, 0, 3 * RelayPatience, 3 * RelayPatience);
  // Throttling drops states on a slow line, and whoever is silent for 2 s loses its car.
  enet_peer_throttle_configure(&peer, ENET_PEER_PACKET_THROTTLE_INTERVAL, ENET_PEER_PACKET_THROTTLE_ACCELERATION, 0);
}

bool LookAfterPeer(ENetPeer& peer, uint32_t& last) {
  const enet_uint32 wait = peer.roundTripTime + 4 * peer.roundTripTimeVariance;
  ENetList& sent = peer.sentReliableCommands;
  for (auto* one = enet_list_begin(&sent); one != enet_list_end(&sent); one = enet_list_next(one)) {
    auto& command = *reinterpret_cast<ENetOutgoingCommand*>(one);
    command.roundTripTimeout = std::min(command.roundTripTimeout, wait);
  }
  if (!enet_list_empty(&sent)) {
    auto& first = *reinterpret_cast<ENetOutgoingCommand*>(enet_list_begin(&sent));
    peer.nextTimeout = first.sentTime + first.roundTripTimeout;
  }
  const uint32_t total = peer.incomingDataTotal;  // ENet sets it back to 0 now and then
  return total != std::exchange(last, total) && total != 0;
}

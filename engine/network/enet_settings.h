// How client and server use ENet; included by the .cpp files that wrap it.
#pragma once

#include <cstdint>

struct _ENetPeer;

enum RelayChannel : uint8_t { ReliableChannel, StateChannel, RelayChannelCount };

// Call it once, when the connection is made.
void SetUpPeer(_ENetPeer& peer);
// Returns whether a packet has arrived since the last call. The caller keeps `last` between the calls.
bool HasBeenHeard(const _ENetPeer& peer, uint32_t& last);
// Keeps the retransmission timeout at about one round trip. ENet doubles it with each attempt (exponential backoff), so
// a short outage would delay everything for seconds. Call it several times a second while the peer is connected.
void SendAgainSoon(_ENetPeer& peer);

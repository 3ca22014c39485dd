// How client and server use ENet; included by the .cpp files that wrap it.
#pragma once

#include <cstdint>

struct _ENetPeer;

enum RelayChannel : uint8_t { ReliableChannel, StateChannel, RelayChannelCount };

// Once, when the connection is made.
void SetUpPeer(_ENetPeer& peer);
// Whether a packet has come since the last call; `last` is the caller's note of that.
bool HasBeenHeard(const _ENetPeer& peer, uint32_t& last);
// Several times a second, while the peer is there. ENet waits twice as long before each further attempt to send
// something again, so that a bad moment would hold up everything for seconds; this keeps it at one round trip.
void SendAgainSoon(_ENetPeer& peer);

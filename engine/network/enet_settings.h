// How client and server use ENet; included by the .cpp files that wrap it.
#pragma once

#include <cstdint>

struct _ENetPeer;

enum RelayChannel : uint8_t { ReliableChannel, StateChannel, RelayChannelCount };

inline constexpr int RelayPatience = 5000;  // ms without any packet after which a connection is lost

// Once, when the connection is made.
void SetUpPeer(_ENetPeer& peer);
// Several times a second. ENet waits twice as long before each further attempt to send something again, so that a bad
// moment would hold up everything for seconds; this keeps it at one round trip. Answers whether a packet has come since
// the last call; `last` is the caller's note of that.
bool LookAfterPeer(_ENetPeer& peer, uint32_t& last);

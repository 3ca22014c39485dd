// How client and server use ENet; included by the .cpp files that wrap it.
#pragma once

#include <cstdint>

enum RelayChannel : uint8_t { ReliableChannel, StateChannel, RelayChannelCount };

inline constexpr int RelayPatience = 5000;  // ms without an answer after which a connection is lost

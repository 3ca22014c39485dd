// Simulated latency, to try the game on a slow connection.
#pragma once

#include <memory>

class RelayLink;

// Adds this many seconds to each direction from now on. Messages that are already on their way keep their order.
void SimulateLatency(std::unique_ptr<RelayLink>& link, double seconds);

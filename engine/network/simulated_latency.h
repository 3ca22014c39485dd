// A link that is slower than it is: for developers who want to see how the game plays on a bad line.
#pragma once

#include <memory>

class RelayLink;

// From now on messages take so many seconds longer, on each way. What is under way already keeps its order.
void SimulateLatency(std::unique_ptr<RelayLink>& link, double seconds);

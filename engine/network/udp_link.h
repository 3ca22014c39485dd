// The connection of a client to a relay server over UDP.
#pragma once

#include <memory>
#include <string>

#include "engine/network/relay_link.h"

// "host" or "host:port". DNS lookup runs on another thread.
std::unique_ptr<RelayLink> MakeUdpLink(const std::string& address);

// The connection of a client to a relay server over UDP.
#pragma once

#include <memory>
#include <string>

#include "engine/network/relay_link.h"

// "host" or "host:port". A host's name is looked up beside the game, which goes on meanwhile.
std::unique_ptr<RelayLink> MakeUdpLink(const std::string& address);

// An encrypted connection to a server, like a real client's. It is open once the server has sent its public key.
#pragma once

#include "engine/network/relay_link.h"

std::unique_ptr<RelayLink> MakeSecureLink(const std::string& address);

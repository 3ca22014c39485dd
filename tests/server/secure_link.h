// The way of a player to a server of strangers: open once the server has told its key, with which all is closed.
#pragma once

#include "engine/network/relay_link.h"

std::unique_ptr<RelayLink> MakeSecureLink(const std::string& address);

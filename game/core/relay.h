// Access to the relay client, for the whole game.
#pragma once

#include "engine/network/relay_client.h"
#include "engine/object/app.h"

inline RelayClient& Client() { return App::Current().Part<RelayClient>(); }

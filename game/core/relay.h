// The way to the other players, for all of the game.
#pragma once

#include "engine/network/relay_client.h"
#include "engine/object/app.h"

inline RelayClient& Client() { return App::Current().Part<RelayClient>(); }

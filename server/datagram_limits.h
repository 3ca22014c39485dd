// Bounds the work and memory that a datagram can cost inside ENet, which trusts its peers: a small one can make it
// search or allocate for a long time, while all clients wait.
#pragma once

struct _ENetHost;

void LimitDatagrams(_ENetHost& host);  // from now on, of all that it receives

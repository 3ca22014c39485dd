// Protects ENet against denial of service. ENet trusts its peers: a small datagram can make it search or allocate for a
// long time, while all clients wait.
#pragma once

struct _ENetHost;

void LimitDatagrams(_ENetHost& host);  // applies to everything that it receives from now on

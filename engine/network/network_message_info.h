// Sender, view and time of a network message.
#pragma once

#include "engine/object/ref.h"

class NetworkPlayer;
class NetworkView;

struct NetworkMessageInfo {
  Ref<NetworkPlayer> sender;
  Ref<NetworkView> view;
  double sendTime = 0;  // on the network clock
};

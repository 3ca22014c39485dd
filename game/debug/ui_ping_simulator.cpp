#include "game/debug/ui_ping_simulator.h"

#include "game/ui_framework/context_members.h"

BINDABLE(UIPingSimulator, UIContext, Visible, CurrentPingText)

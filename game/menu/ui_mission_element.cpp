#include "game/menu/ui_mission_element.h"

#include "game/ui_framework/context_members.h"

BINDABLE(UIMissionElement, UIContext, TextDescription, TextReward, Icon, VisibleState)

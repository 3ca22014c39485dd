#include "game/hud/ui_pause_menu.h"

#include "game/ui_framework/context_members.h"

BINDABLE(UIPauseMenu, UIAbstractContext, VisibleFoldout)

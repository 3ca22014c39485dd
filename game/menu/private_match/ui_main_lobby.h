// The lobby of a private match: who is there, what is played, what they say to each other.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIMainLobby : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
};

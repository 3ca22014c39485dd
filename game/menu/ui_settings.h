// The player's choices: sound, steering, reminders, and the ways to language, connection and credits.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UISettings : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  Pushed<bool> VisibleSwipeSettings;
};

// Makes the line slower than it is.
#pragma once

#include <string>

#include "game/ui_framework/context.h"
#include "game/ui_framework/context_values.h"

class UIPingSimulator : public UIContext {
 public:
  const ContextMembers& Members() const override;
  Pushed<bool> Visible;
  Pushed<std::string> CurrentPingText;
};

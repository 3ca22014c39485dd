// The lab, behind its curtains.
#pragma once

#include <string>

#include "game/menu/ui_abstract_context.h"

class UICarLab : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  void Initialise() {}
  Pushed<std::string> TextComeBackLater;
};

// The developers' panel on the home page.
#pragma once

#include "game/menu/ui_abstract_context.h"

class DebugContext : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  void Init() {}
  void Shutdown() {}
};

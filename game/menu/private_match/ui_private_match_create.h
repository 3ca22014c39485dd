// Creates a private match: arena, kind, goal and time.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIPrivateMatchCreate : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  void GenerateOptions() {}  // their texts, after a change of the language
};

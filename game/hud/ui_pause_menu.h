// The button in a match that unfolds: the other hand, giving up.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIPauseMenu : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;
  ContextSetter<bool> VisibleFoldout;
};

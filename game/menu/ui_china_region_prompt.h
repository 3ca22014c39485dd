// Offers the servers in mainland China to players who seem to be there.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIChinaRegionPrompt : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;
  void OnPressedMainland() { Answer(true); }
  void OnPressedOther() { Answer(false); }

 private:
  void Answer(bool isMainland);
};

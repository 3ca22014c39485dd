// The free gift on the home page: due, on its way, or opened.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIFreeGiftBanner : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  void RefreshFreeGift() {}
  void OnLocalise() {}
};

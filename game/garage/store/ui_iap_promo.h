// The window of a promotion: one pack for less than usual, until a day that the settings name. It holds what a view
// shows; no promotion is planned, so nothing opens it yet.
#pragma once

#include <string>

#include "game/menu/ui_abstract_context.h"
#include "game/menu/ui_delayed_close_button.h"

class UIIAPPromo : public UIAbstractContext {
 public:
  UIIAPPromo(UIMainMenuBinding& baseBinding, bool hasCloseButton);
  const ContextMembers& Members() const override;

  UIDelayedCloseButton CloseButton{ParentBinding(), *this, UIDelayedCloseButton::DEFAULT_DELAY_TIME};
  Pushed<std::string> FormattedPrice, FormattedDiscountedPrice, TimeLeft;
  Pushed<int> TextPercentOff;

 protected:
  void OnVisibilityChanged(bool visible) override;

 private:
  const bool _hasCloseButton;  // else it is a banner
};

// Window of a promotion: one pack at a reduced price until a date in the settings. Nothing opens it, as no promotion is
// planned.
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
  const bool _hasCloseButton;  // if false, it is a banner
};

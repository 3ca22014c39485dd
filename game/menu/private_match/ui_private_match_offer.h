// Announces private matches, once.
#pragma once

#include "game/menu/ui_delayed_close_button.h"

class UIPrivateMatchOffer : public UIAbstractContext {
 public:
  explicit UIPrivateMatchOffer(UIMainMenuBinding& baseBinding);
  const ContextMembers& Members() const override;

  void OnPressedCreateRoom();
  UIDelayedCloseButton CloseButton;
  Callback<> onClosed;  // called once

 protected:
  void OnVisibilityChanged(bool visible) override;
};

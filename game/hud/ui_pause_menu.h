// Pause button that unfolds into a small menu: side of the power-up button, giving up. The match continues meanwhile.
#pragma once

#include "engine/time/routine.h"
#include "game/menu/ui_abstract_context.h"

class UIPauseMenu : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;

  void OnPausePressed();
  void OnFlipControlPressed();
  void OnSelfDestructPressed();
  void Close();                      // also called when the player steers or fires
  void RefreshDummyPowerupButton();  // preview of the position of the real one
  Callback<bool> onPausedPressed;    // called with true when it opens, false when it closes

  ContextSetterGetter<bool> VisibleFoldout{false};
  ContextSetter<bool> VisibleControlToggle;     // the right hand
  ContextSetter<int> VisiblePowerupButton;      // 0: none; right hand: 1, or 2 without buttons to steer; left: 3 and 4
  ContextSetter<bool> VisibleTextSelfDestruct;  // in private matches this leaves the match

 protected:
  void OnVisibilityChanged(bool visible) override;

 private:
  void SetOpen(bool open);
  Routine HandOverAndDestroy();
};

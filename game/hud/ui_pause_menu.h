// The button in a match that unfolds: the other hand, giving up. The match goes on meanwhile.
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
  void Close();                      // whoever drives or fires is no longer looking at it
  void RefreshDummyPowerupButton();  // which shows where the real one will be
  Callback<bool> onPausedPressed;    // told whether it is open

  ContextSetterGetter<bool> VisibleFoldout{false};
  ContextSetter<bool> VisibleControlToggle;     // the right hand
  ContextSetter<int> VisiblePowerupButton;      // 0: none; right hand: 1, or 2 without buttons to steer; left: 3 and 4
  ContextSetter<bool> VisibleTextSelfDestruct;  // in private matches it is the way out

 protected:
  void OnVisibilityChanged(bool visible) override;

 private:
  void SetOpen(bool open);
  Routine HandOverAndDestroy();
};

// Close button that appears after a delay, so that players see an offer before they close it. From then on the back key
// does the same. The window owns it, and calls SetVisible whenever it is shown or hidden.
#pragma once

#include "engine/time/tween.h"
#include "game/menu/ui_abstract_context.h"

class UIDelayedCloseButton : public UIContext {
 public:
  static constexpr float DEFAULT_DELAY_TIME = 1.5f;  // seconds
  UIDelayedCloseButton(UIMainMenuBinding& mainMenuBinding, UIAbstractContext& controlledWindow, float delayTime);
  // For parts of a window.
  UIDelayedCloseButton(UIMainMenuBinding& mainMenuBinding, Callback<> close)
      : DelayTime(DEFAULT_DELAY_TIME), _mainMenuBinding(mainMenuBinding), _close(std::move(close)) {}
  const ContextMembers& Members() const override;

  float DelayTime;
  void SetVisible(bool visible);
  void Close();
  void PushBackButtonAction();
  void PopBackButtonAction();

  Pushed<bool> VisibleCloseButton;

 private:
  void OnPhysicalBackButtonPressed();

  UIMainMenuBinding& _mainMenuBinding;
  const Callback<> _close;
  TweenSequence _showSequence;
};

// The close button of an offer: it comes after a while, so that nobody closes what he has not seen. From then on the
// back key does the same. The window owns it and tells it whenever it is shown and hidden.
#pragma once

#include "engine/time/tween.h"
#include "game/menu/ui_abstract_context.h"

class UIDelayedCloseButton : public UIContext {
 public:
  static constexpr float DEFAULT_DELAY_TIME = 1.5f;  // seconds
  UIDelayedCloseButton(UIMainMenuBinding& mainMenuBinding, UIAbstractContext& controlledWindow, float delayTime)
      : DelayTime(delayTime), _mainMenuBinding(mainMenuBinding), _controlledWindow(controlledWindow) {}
  const ContextMembers& Members() const override;

  float DelayTime;
  void SetVisible(bool visible);
  void Close();
  void PushBackButtonAction();
  void PopBackButtonAction();

 private:
  void OnPhysicalBackButtonPressed();
  void ShowButton(bool visible) { _VisibleCloseButton = _closeButtonVisible = visible; }

  UIMainMenuBinding& _mainMenuBinding;
  UIAbstractContext& _controlledWindow;
  Pushed<bool> _VisibleCloseButton;
  bool _closeButtonVisible = false;
  TweenSequence _showSequence;
};

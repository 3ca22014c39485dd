// What the tutorial shows over the match: two popups in pictures, and bars as in a film while the player only watches.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UITutorial : public UIAbstractContext {
 public:
  explicit UITutorial(UIMainMenuBinding& parentBinding);
  const ContextMembers& Members() const override;

  // onPressed: the player goes on, which he can after a second.
  void ShowPopupIntro(const Callback<>& onPressed);
  void ShowPopupCrownInfo(const Callback<>& onPressed);
  void HidePopups();
  void OnContinuePressed();

  ContextSetter<bool> VisiblePopupIntro, VisiblePopupCrownInfo, VisibleContinueButton, VisibleWideScreen;
  ContextSetter<bool> VisibleTutorialElement;  // of the home page

 private:
  void WaitForPlayer(const Callback<>& onPressed);
  Callback<> _onContinue;  // none: he cannot go on
};

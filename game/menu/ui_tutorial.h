// The tutorial's overlay on the match: two illustrated popups, and bars as in a film while the player only watches.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UITutorial : public UIAbstractContext {
 public:
  explicit UITutorial(UIMainMenuBinding& parentBinding);
  const ContextMembers& Members() const override;

  // onPressed: called when the player continues, which is possible after a second.
  void ShowPopupIntro(const Callback<>& onPressed);
  void ShowPopupCrownInfo(const Callback<>& onPressed);
  void HidePopups();
  void OnContinuePressed();

  ContextSetter<bool> VisiblePopupIntro, VisiblePopupCrownInfo, VisibleContinueButton, VisibleWideScreen;
  ContextSetter<bool> VisibleTutorialElement;  // of the home page

 private:
  void WaitForPlayer(const Callback<>& onPressed);
  Callback<> _onContinue;  // null while the player cannot continue
};

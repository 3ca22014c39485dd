// Joins a private match by its code.
#pragma once

#include <string>

#include "game/menu/private_match/ui_private_match_context.h"
#include "game/ui_framework/context_values.h"

class UIPrivateMatchJoin : public UIPrivateMatchContext {
 public:
  using UIPrivateMatchContext::UIPrivateMatchContext;
  const ContextMembers& Members() const override;

  void OnJoinPressed();
  void OnCodeEntered(std::string code);  // by the enter key; empty if the player has cancelled
  void SetEmptyCode();                   // fills in the beginning that all codes of this region share
  void OnClosePressed() { SetVisible(false); }
  ContextSetterGetter<std::string> InputCode{""};

 protected:
  Callback<> BackAction() override { return {this, &UIPrivateMatchJoin::OnClosePressed}; }

 private:
  void Join(const std::string& code);
  void ShowFailToJoinPopup(const std::string& errorKey);
  Routine WaitForMasterClientConnect(std::string code);
  void OnJoinFinished(bool success, int errorCode);
  int _waitForMasterClient = -1;  // a frame task
};

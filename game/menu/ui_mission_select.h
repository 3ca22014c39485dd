// The daily missions: presents new ones, and shows the current ones on request.
#pragma once

#include <string>
#include <vector>

#include "game/menu/ui_abstract_context.h"
#include "game/menu/ui_mission_element.h"
#include "game/ui_framework/context_list.h"

class UIMissionSelect : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;

  void ShowNewDailyMissions();
  void ShowCurrentDailyMissions();
  void OnClosePressed() { SetVisible(false); }
  void OnPlayPressed() { SetVisible(false); }
  void OnNotifyPressed();

  Pushed<bool> VisibleTimeLeft;

 protected:
  void OnVisibilityChanged(bool visible) override;
  Callback<> BackAction() override { return {this, &UIMissionSelect::OnClosePressed}; }

 private:
  void UpdateMissions();
  void UpdateTimeLeft();
  Routine CountDown();
  void OnNotificationEnabled();

  ContextList<UIMissionElement> List;
  Pushed<bool> VisiblePlay;               // the missions are new
  Pushed<std::vector<int>> TextTimeLeft;  // hours and minutes until the next ones
  Pushed<bool> VisibleNotify, VisibleMissionsComplete;
  Pushed<std::string> TextHeader;
  int _countdown = -1;  // a frame task
};

// The missions of the day: new ones are presented, present ones can be looked up.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIMissionSelect : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  void ShowCurrentDailyMissions() { SetVisible(true); }
};

// The list of friends, from which the player follows one into his match.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UIFacebookFollowList : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  void UpdateFriendStatus(bool /*online*/) {}
  void OnRegionPressed() {}
};

// The best scores of the hour.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UILeaderboard : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
};

// As it opens on the home page.
class UILeaderboardMenu : public UILeaderboard {
 public:
  using UILeaderboard::UILeaderboard;
};

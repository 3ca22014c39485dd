// After a life: its crowns become coins, which are the player's already, and the next match is one press away.
#pragma once

#include <functional>

#include "engine/math/vector.h"
#include "game/menu/ui_abstract_context.h"

class UIEndScreen : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;

  void Show(bool doubleCoins, int prevAmountOfCoins, int score, std::function<void()> onPlayPressed,
            std::function<void()> onAnimationFinished);
  void OnPlayPressed();

  // Where the number of crowns flies to, first and last, in the world of the screens.
  ReadBack<Vector3> PositionScoreStart, PositionScoreFinal;
  ReadBack<Vector3> GiftSpawnPosition;  // on the home page too
  Pushed<int> TextHUDCoins;  // what the player has
  Pushed<bool> VisibleCoinCounter;
  Pushed<int> TextTotalCoinsCollected;  // what this life has brought
  Pushed<bool> VisibleTotalCoinsCollected, VisibleCoinDoubler, VisibleNavigation;

 private:
  void CountCoins(int from, int to);
  std::function<void()> _onPlayPressed;
};

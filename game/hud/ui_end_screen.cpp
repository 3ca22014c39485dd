#include "game/hud/ui_end_screen.h"

#include "engine/object/app.h"
#include "engine/time/tween.h"
#include "game/core/utils.h"
#include "game/effects/audio_manager.h"
#include "game/match/game_manager.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIEndScreen, UIAbstractContext, PositionScoreStart, PositionScoreFinal, TextHUDCoins, VisibleCoinCounter,
         TextTotalCoinsCollected, VisibleTotalCoinsCollected, VisibleCoinDoubler, VisibleNavigation, OnPlayPressed)

void UIEndScreen::Show(bool doubleCoins, int prevAmountOfCoins, int score, std::function<void()> onPlayPressed,
                       std::function<void()> onAnimationFinished) {
  constexpr float TimeToPlayOn = 4;  // seconds: there is no menu yet in which to wait
  _onPlayPressed = std::move(onPlayPressed);
  SetVisible(true);
  VisibleNavigation = false;
  VisibleCoinDoubler = doubleCoins;
  TextHUDCoins = prevAmountOfCoins;
  VisibleCoinCounter = true;
  const int coins = PlayerState().Coins();
  TextTotalCoinsCollected = coins - prevAmountOfCoins;
  VisibleTotalCoinsCollected = coins > prevAmountOfCoins;

  TweenSequence sequence = App::Current().Part<Tweens>().Sequence(this);
  if (score > 0) {
    const bool isBest = std::exchange(PlayerState().gotNewTopScore, false);
    auto showBest = [this, isBest, score] {
      ParentBinding().GameManager->MoveScoreToFinalPosition(!isBest, std::max(score, PlayerState().topScore));
    };
    sequence.Interval(0.25f).Call(this, showBest);
  }
  sequence.Interval(0.5f).Call(this, [this, prevAmountOfCoins, coins] { CountCoins(prevAmountOfCoins, coins); });
  sequence.Interval(0.5f).Call(this, std::move(onAnimationFinished));
  sequence.Call(this, [this] { VisibleNavigation = true; });
  sequence.Interval(TimeToPlayOn).Call(this, &UIEndScreen::OnPlayPressed);
}

void UIEndScreen::CountCoins(int from, int to) {
  auto count = [this](int, int now) {
    TextHUDCoins = now;
    if (auto audio = AudioManager::Instance()) audio->CountCoin();
  };
  Utils::DoIntegerTween(from, to, 0.5f, Callback<int, int>(this, count));
}

void UIEndScreen::OnPlayPressed() {
  App::Current().Part<Tweens>().Kill(this);
  VisibleNavigation = false;
  if (auto playOn = std::exchange(_onPlayPressed, nullptr)) playOn();
}

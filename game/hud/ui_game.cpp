#include "game/hud/ui_game.h"

#include "engine/object/app.h"
#include "engine/time/tween.h"
#include "game/core/string_library.h"
#include "game/core/utils.h"

namespace {
constexpr float MessageSeconds = 3;
}

void UIGame::AddMessage(const std::string& text) {
  Messages.push_back({text, App::Current().clock.RealNow() + MessageSeconds});
}

void UIGame::QueueFacebookNotification(const std::string& message, const std::string&) { AddMessage(message); }

void UIGame::ShowForceLeave() { AddMessage(StringLibrary::GetString("switched_to_single_player")); }

void UIGame::ShowControlsNotification() {
  if (VisibleControlsNotification) return;
  VisibleControlsNotification = true;
  Utils::RunDelayedAction(this, Callback<>(this, [this] { VisibleControlsNotification = false; }), 4);
}

void UIEndScreen::Show(bool doubleCoins, int prevAmountOfCoins, int score, std::function<void()> onPlayPressed,
                       std::function<void()> onAnimationFinished) {
  Visible = true;
  DoubleCoins = doubleCoins;
  PrevAmountOfCoins = prevAmountOfCoins;
  Score = score;
  auto playOn = [this, onPlayPressed = std::move(onPlayPressed)] {
    Visible = false;
    onPlayPressed();
  };
  TweenSequence sequence = App::Current().Part<Tweens>().Sequence(this);
  sequence.Interval(1).Call(this, std::move(onAnimationFinished)).Interval(2).Call(this, playOn);
}

void UIHiddenVehicleUnlock::RunHiddenVehicleUnlock(std::function<void()> onFinished, const std::string& vehicleName) {
  Visible = true;
  VehicleName = vehicleName;
  auto finish = [this, onFinished = std::move(onFinished)] {
    Visible = false;
    onFinished();
  };
  App::Current().Part<Tweens>().Sequence(this).Interval(5).Call(this, finish);
}

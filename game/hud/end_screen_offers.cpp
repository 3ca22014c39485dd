// Offers before the next match: the free gift, a prize draw, a rewarded video. New players are led from the first gift
// to the first draw.
#include "engine/device/device.h"
#include "engine/object/app.h"
#include "game/core/frame_task_runner.h"
#include "game/core/game_settings.h"
#include "game/core/string_library.h"
#include "game/core/utils.h"
#include "game/hud/end_screen_tweens.h"
#include "game/hud/ui_end_screen.h"
#include "game/hud/ui_game.h"
#include "game/match/game_manager.h"
#include "game/menu/adaptable_section_settings.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/ad_network_facade.h"
#include "game/profile/player_persistent_state.h"

void UIEndScreen::RefreshAdaptableSection() {
  _hasAllCars = PlayerState().HasUpgradeAllVehicle(VehicleLibrary());
  IsBeginner() ? RefreshForBeginner() : RefreshOffers();
}

void UIEndScreen::RefreshForBeginner() {
  const bool isFirstMatchOver =
      PlayerState().adaptableSectionTutorialProgress == AdaptableSectionTutorialProgress::FirstMatchFinished;
  const bool wasTraining = ParentBinding().Game->IsTraining();
  VisibleTutorialBanner = isFirstMatchOver && wasTraining;
  VisibleTutorialArrow = false;
  SetFreeGift(isFirstMatchOver && PlayerState().freeGiftAcquired == 0, false);
  VisibleVideoAdButton = false;
  RefreshDraw();
  UpdateFillBar();
  if (isFirstMatchOver) PointToOffer();
}

void UIEndScreen::RefreshOffers() {
  VisibleTutorialBanner = false;
  VisibleTutorialArrow = false;
  const int round = ++_currentAdaptableSectionRefreshRound;
  RestartGiftTimer();
  const bool isGiftReady = PlayerState().GiftSecondsLeft() == 0;
  if (!isGiftReady) _lastFreeGiftReactionRound = round;
  const bool offersGift = isGiftReady && OffersGift(round);
  const bool offersVideo = !offersGift && OffersVideo();
  if (offersVideo) StepDoubleReward();
  SetFreeGift(offersGift, false);
  VisibleVideoAdButton = offersVideo;
  RefreshDraw();
  UpdateFillBar();
}

// Shows the gift less often if the player has ignored it three times.
bool UIEndScreen::OffersGift(int round) const {
  const ::AdaptableSectionSettings& settings = ParentBinding().AdaptableSectionSettings();
  if (round - _lastFreeGiftReactionRound <= settings.freeGiftReactionRoundThreshold) return true;
  return App::Current().random.Value() < settings.percentOfShowingFreeGiftButtonNoReaction;
}

// Over mobile data, assumes that one is available: none is loaded before the player asks for it.
bool UIEndScreen::OffersVideo() const {
  switch (App::Current().Part<Device>().GetReachability()) {
    case Reachability::LocalNetwork:
      return AdNetworkFacade::Instance().RewardVideoAvailable();
    case Reachability::CarrierData:
      return true;
    case Reachability::None:
      break;
  }
  return false;
}

void UIEndScreen::SetFreeGift(bool offered, bool countsDown) {
  VisibleFreeGiftButton = offered;
  VisibleFreeGiftCountDown = countsDown;
}

void UIEndScreen::RefreshDraw() {
  const bool canPay = PlayerState().Coins() >= GameSettings::Instance()->GachaPrice();
  VisibleGacha = canPay && !_hasAllCars;
  VisibleCoinsLeft = !canPay && !_hasAllCars;
}

void UIEndScreen::UpdateFillBar() {
  const int price = GameSettings::Instance()->GachaPrice(), coins = PlayerState().Coins();
  TextCoinsLeft = price - coins;
  FillCoinsLeft = 0.0f;
  FillCoinsLeft = BindUtils::TweenBind(static_cast<float>(coins) / static_cast<float>(price), true);
}

void UIEndScreen::RestartGiftTimer() {
  Tweens& tweens = App::Current().Part<Tweens>();
  tweens.Kill(EndScreenTweens::GiftTimer);
  const auto show = [this] {
    TextGiftTimer = StringLibrary::FormatString("next_free_gift_in", PlayerState().GiftSecondLeftText());
  };
  tweens.Sequence(EndScreenTweens::GiftTimer).Call(this, show).Interval(1).Loop(Tween::Endless);
}

void UIEndScreen::PointToOffer() {
  Utils::After(1, this, [this] { VisibleTutorialArrow = true; });
}

Routine UIEndScreen::UpdateAdaptableSection() {
  for (;; co_await EndOfFrame()) {
    if (VisibleFreeGiftCountDown.Last() && PlayerState().GiftSecondsLeft() == 0) SetFreeGift(true, false);
    const bool couldDraw = VisibleGacha.Last();
    RefreshDraw();
    if (couldDraw != VisibleGacha.Last()) Arrange(_moment);
    KeepSmallHighlightInPlace();
  }
}

void UIEndScreen::StopAdaptableSectionUpdate() { FrameTaskRunner::End(_updateAdapatableSectionCoroutineID); }

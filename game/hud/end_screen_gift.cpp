// The free gift: a box falls in, a tap opens it, its coins fly into the counter. The player gets them with the tap.
#include "engine/object/app.h"
#include "game/core/game_settings.h"
#include "game/core/scene_components.h"
#include "game/core/utils.h"
#include "game/effects/animation_players.h"
#include "game/effects/audio_manager.h"
#include "game/effects/particle_library.h"
#include "game/hud/end_screen_tweens.h"
#include "game/hud/ui_end_screen.h"
#include "game/menu/adaptable_section_settings.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/analytics_tracker_new.h"
#include "game/profile/player_persistent_state.h"

void UIEndScreen::OnFreeGiftPressed() {
  if (std::exchange(_gift, Gift::Closed) != Gift::Away) return;
  Arrange(Moment::Busy);
  const Vector3 place = GiftSpawnPosition.Get() + Vector3::Back * 5.5f;  // in front of the darkened arena
  _giftParticleInstance = ParticleLibrary::OneShotInstantiate(ParticleLibraryConsts::UI_FREE_GIFT_ID, place,
                                                              ParticleLibrary::UntilReturned, {}, false);
  VisibleFreeGift = true;
  const auto land = [] { AudioManager::Instance()->PlaySound("EnvBumpCardboard"); };
  AudioManager::Instance()->UIWhoosh();
  Utils::After(0.3f, this, land);
  const auto hop = [this] {
    if (PlayRandomAnimations* habits = GiftPart<PlayRandomAnimations>()) habits->Play();
  };
  Utils::RunDelayedAction(EndScreenTweens::GiftHabits, Callback<>(this, hop), 1);
}

template <class T>
T* UIEndScreen::GiftPart() const {
  return _giftParticleInstance ? _giftParticleInstance->Source()->FindDown<T>() : nullptr;
}

void UIEndScreen::OnFreeGiftIconPressed() {
  if (_gift == Gift::Opened) return PutGiftAway(1);
  if (_gift != Gift::Closed) return;
  _gift = Gift::Opening;
  Tweens& tweens = App::Current().Part<Tweens>();
  tweens.Kill(EndScreenTweens::GiftHabits);
  if (PlayRandomAnimations* habits = GiftPart<PlayRandomAnimations>()) {
    habits->Stop();  // interrupts its idle animation, so that the coins come at once
    habits->PlayNextAnimation("Open");
  }
  PlayerPersistentState& state = PlayerState();
  const int oldCoins = state.Coins(), reward = state.RewardFreeGift();
  _lastRewardAmount = reward;
  AnalyticsTrackerNew::Instance().AddFreeGiftClaimed(state.freeGiftAcquired, false);
  OnPostActionFreeGiftPressed();

  const ObjectContext* timing = GiftPart<ObjectContext>();
  TweenSequence sequence = tweens.Sequence(this);
  sequence.Interval(timing ? timing->value : 0).Call(this, [this, reward] {
    _gift = Gift::Opened;  // from now on a second tap removes it
    ShowEarnedCoins(reward);
    AudioManager::Instance()->UIFlourishSmall();
    StreamCoins(reward);
  });
  sequence.Interval(1.25f).Call(this, [this, oldCoins] {
    CountCoins(oldCoins, {this, [this] {
                            if (_gift != Gift::Opened) return;
                            Utils::RunDelayedAction(EndScreenTweens::GiftCleanUp,
                                                    Callback<>(this, [this] { PutGiftAway(0); }), 1);
                          }});
  });
}

void UIEndScreen::OnPostActionFreeGiftPressed() {
  _lastFreeGiftReactionRound = _currentAdaptableSectionRefreshRound;
  SetFreeGift(false, PlayerState().currentRewardTier <
                         ParentBinding().AdaptableSectionSettings().ForceFreeGiftMessageMaxTier());
  RefreshDraw();
  UpdateFillBar();
  RestartGiftTimer();
}

void UIEndScreen::PutGiftAway(float secondsToOffers) {
  App::Current().Part<Tweens>().Kill(EndScreenTweens::GiftCleanUp);
  _gift = Gift::Leaving;
  VisibleFreeGift = false;
  if (ParticleInstance* box = std::exchange(_giftParticleInstance, nullptr).Get()) box->ReturnToPool();
  Utils::After(secondsToOffers, this, &UIEndScreen::OnGiftAway);
}

void UIEndScreen::OnGiftAway() {
  _gift = Gift::Away;
  ShowEarnedCoins({});
  PlayerPersistentState& state = PlayerState();
  if (state.AllowNotifications()) state.QueueGiftNotifications();
  VisibleTutorialArrow = false;
  if (!IsBeginner() && state.freeGiftAcquired >= GameSettings::Instance()->NotificationOptInFreeGiftThreshold()) {
    return OfferTopUp(true, _lastRewardAmount, false);
  }
  Arrange(Moment::Open);
  if (IsBeginner()) PointToOffer();
}

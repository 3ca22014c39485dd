#include "game/menu/ui_free_gift_banner.h"

#include <cmath>

#include "engine/object/app.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/ui/canvas.h"
#include "engine/ui/rect_transform.h"
#include "game/core/game_settings.h"
#include "game/core/utils.h"
#include "game/effects/animation_players.h"
#include "game/effects/particle_library.h"
#include "game/garage/store/ui_top_up_video_reward.h"
#include "game/hud/ui_end_screen.h"
#include "game/hud/ui_game.h"
#include "game/menu/ui_main_menu.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_main_scroll_view.h"
#include "game/profile/analytics_tracker_new.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIFreeGiftBanner, UIAbstractContext, OnFreeGiftPressed, OnFreeGiftIconPressed, VisibleUIComponent,
         VisibleNextFreeGift, TextNextFreeGift, VisibleFreeGift, VisibleSuperFreeGift, VisibleCoinsEarned,
         TextCoinsEarned, UIComponentAnchorGO, UIComponentAnchorMiddleGO, UIComponentPosition, SafePosition)

bool UIFreeGiftBanner::SafePositionLeft() const {
  const Screen& screen = App::Current().Part<Screen>();
  return 10 * screen.Width() > 16 * screen.Height();
}

bool UIFreeGiftBanner::IsAvailable() const {
  return PlayerState().GiftSecondsLeft() == 0 &&
         PlayerState().adaptableSectionTutorialProgress > AdaptableSectionTutorialProgress::Start;
}

void UIFreeGiftBanner::RefreshFreeGift() {
  if (_opened) return;
  const PlayerPersistentState& state = PlayerState();
  const int64_t last = state.lastGiftCollectTimeEpochSeconds;
  const double minutes = last == -1 ? 0 : std::floor((Utils::CurrentUtcTime() - last) / 60);
  _isSuperGift = minutes >= Utils::ElementAt(GameSettings::Instance()->GiftNotificationTimersInMinutes(), 3);
  _historyFreeGiftAvailable = IsAvailable();
  SetVisible(state.adaptableSectionTutorialProgress > AdaptableSectionTutorialProgress::Start);
  VisibleNextFreeGift = !_historyFreeGiftAvailable;
  VisibleSuperFreeGift = _isSuperGift;
  TextNextFreeGift = state.GiftSecondLeftText();
  SafePosition = SafePositionLeft() ? 0 : 1;
  _opened = _consumed = false;
}

void UIFreeGiftBanner::RefreshUIComponent() {
  const bool isLeft = SafePositionLeft();
  if (isLeft != (SafePosition.Last() == 0)) SafePosition = isLeft ? 0 : 1;  // the device was turned
  const Ref<SceneObject> anchor = isLeft ? UIComponentAnchorGO.Get() : UIComponentAnchorMiddleGO.Get();
  const Camera* stage = ParentBinding().MenuCamera();
  const Canvas* canvas = ParentBinding().Canvas();
  if (anchor && stage && canvas) {
    const Vector3 seen = stage->WorldToScreen(anchor->GetTransform().Position());
    const auto place =
        ScreenToLocal(*canvas->GetObject().Find<RectTransform>(), {seen.x, seen.y}, canvas->camera.Get());
    if (place) UIComponentPosition = Vector3{place->x, place->y, 0};
  }
  TextNextFreeGift = PlayerState().GiftSecondLeftText();
  if (IsAvailable() && !_historyFreeGiftAvailable) return RefreshFreeGift();
  _historyFreeGiftAvailable = IsAvailable();
}

void UIFreeGiftBanner::OnLocalise() {
  if (Visible()) TextNextFreeGift = PlayerState().GiftSecondLeftText();
}

// ---- The box

void UIFreeGiftBanner::ShowBoxAlone(bool alone) {
  UIMainScrollView& pages = *ParentBinding().MainScrollView;
  pages.VisibleSideBar = BindUtils::TweenBind(!alone, true);
  pages.VisibleScrollContent = !alone;
}

void UIFreeGiftBanner::OnFreeGiftPressed() {
  if (!IsAvailable() || ParentBinding().MainScrollView->IsBetweenPages() || std::exchange(_opened, true)) return;
  const int effect =
      _isSuperGift ? ParticleLibraryConsts::UI_SUPER_FREE_GIFT_ID : ParticleLibraryConsts::UI_FREE_GIFT_ID;
  const Vector3 place = ParentBinding().Game->EndScreen->GiftSpawnPosition.Get();
  _giftParticleInstance = ParticleLibrary::OneShotInstantiate(effect, place, ParticleLibrary::UntilReturned, {}, false);
  // Same size as the cab beside it, in portrait and in landscape.
  const Screen& screen = App::Current().Part<Screen>();
  Transform* box = _giftParticleInstance ? _giftParticleInstance->GetTransform() : nullptr;
  if (box) box->SetLocalScale(box->LocalScale() * (screen.Height() > screen.Width() ? 0.66f : 1.25f));
  _giftAnimation = _giftParticleInstance ? _giftParticleInstance->Source()->FindDown<PlayRandomAnimations>() : nullptr;
  ShowBoxAlone(true);
  _fall = Utils::After(1, this, [this] {
    if (_giftAnimation) _giftAnimation->Play();
    VisibleFreeGift = true;
  });
  VisibleNextFreeGift = true;
}

void UIFreeGiftBanner::OnFreeGiftIconPressed() {
  PlayerPersistentState& state = PlayerState();
  if (!_opened || _consumed) return;
  if (!IsAvailable()) return PutAway();  // the clock was set back
  _consumed = true;
  if (_giftAnimation) {
    _giftAnimation->Stop();  // or the coins would wait for the end of a hop
    _giftAnimation->PlayNextAnimation("Open");
  }
  const int before = state.Coins(), reward = state.RewardFreeGift();
  AnalyticsTrackerNew::Instance().AddFreeGiftClaimed(state.freeGiftAcquired, true);
  TextNextFreeGift = state.GiftSecondLeftText();
  TextCoinsEarned = reward;
  UIMainMenu& home = *ParentBinding().MainScrollView->MainMenu;
  auto show = [this, reward](bool visible) {
    VisibleCoinsEarned = visible;
    if (!visible) OnCoinsArrived(reward);
  };
  home.ShowCoinReward(reward, before, home.CoinStartPosition.Get(), {this, show});
  if (state.AllowNotifications()) state.QueueGiftNotifications();
}

void UIFreeGiftBanner::OnCoinsArrived(int reward) {
  PutAway();
  ParentBinding().TopUpVideoReward->Show(UITopUpVideoReward::Type::FreeGift, reward, false, false);
}

void UIFreeGiftBanner::OnBackPressed() {
  if (!_consumed) PutAway();  // if consumed, its coins are already flying
}

void UIFreeGiftBanner::PutAway() {
  _fall.Kill();
  VisibleFreeGift = false;
  VisibleCoinsEarned = false;
  if (!std::exchange(_opened, false)) return;
  ShowBoxAlone(false);
  if (_giftParticleInstance) _giftParticleInstance->ReturnToPool();
  _giftParticleInstance = nullptr;
  RefreshFreeGift();
}

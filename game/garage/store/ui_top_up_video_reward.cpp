#include "game/garage/store/ui_top_up_video_reward.h"

#include <algorithm>

#include "engine/device/device.h"
#include "game/core/frame_task_runner.h"
#include "game/core/game_settings.h"
#include "game/core/string_library.h"
#include "game/hud/ui_end_screen.h"
#include "game/hud/ui_game.h"
#include "game/menu/adaptable_section_settings.h"
#include "game/menu/ui_main_menu.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_main_scroll_view.h"
#include "game/profile/ad_network_facade.h"
#include "game/profile/analytics_tracker_new.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UITopUpVideoReward, UIAbstractContext, TextTitle, TextBody, TextVideoLoading, CoinRewarded, VisibleVideoReward,
         VisibleRegisterNotification, VisibleVideoLoadingPrompt, VisibleClose, VisibleDoubleVideoReward, PlayVideoAd,
         Close, RegisterNotification)

// Over mobile data, assumes that one is available: none is loaded before the player asks for it.
bool UITopUpVideoReward::MayHaveVideo() {
  const IAdNetworkFacade& ads = AdNetworkFacade::Instance();
  if (ads.Inited()) return ads.RewardVideoAvailable();
  return App::Current().Part<Device>().HasNetwork();
}

void UITopUpVideoReward::Show(Type type, int coinReward, bool inGame, bool doubleVideoReward) {
  if (!MayHaveVideo()) return;
  _type = type;
  _inGame = inGame;
  _doubleVideoReward = doubleVideoReward;
  SetVisible(true);
  CoinRewarded = coinReward;
  VisibleRegisterNotification = false;
  VisibleVideoLoadingPrompt = false;
  VisibleVideoReward = true;
  VisibleClose = true;
  VisibleDoubleVideoReward = false;
  AnalyticsTrackerNew& analytics = AnalyticsTrackerNew::Instance();
  if (type == Type::RewardVideo) {
    TextTitle = StringLibrary::GetString("top_up_video_reward_title_video");
    TextBody = doubleVideoReward ? StringLibrary::FormatString("top_up_video_reward_body_double_video", coinReward / 2)
                                 : StringLibrary::GetString("top_up_video_reward_body_video");
    analytics.AddVideoTopUpDisplay(doubleVideoReward);
  } else {
    TextTitle = StringLibrary::GetString("top_up_video_reward_title_freegift");
    const int reward = GameSettings::Instance()->VideoRewardAmount();
    TextBody = StringLibrary::FormatString("top_up_video_reward_body_freegift", reward);
    analytics.AddVideoFreeGiftDisplay();
  }
}

void UITopUpVideoReward::OnVisibilityChanged(bool) { FrameTaskRunner::End(_waiting); }

void UITopUpVideoReward::Close() {
  SetVisible(false);
  if (_inGame) ParentBinding().Game->EndScreen->OnTopUpVideoClosed();
}

// ---- The video

void UITopUpVideoReward::PlayVideoAd() {
  AdNetworkFacade::InitIfAllowed(true);
  if (AdNetworkFacade::Instance().RewardVideoAvailable()) return ShowVideo();
  FrameTaskRunner::End(_waiting);
  _waiting = FrameTaskRunner::RunOnce(WaitForVideo(), this);
}

Routine UITopUpVideoReward::WaitForVideo() {
  constexpr double Patience = 10;  // seconds
  VisibleVideoReward = false;
  VisibleVideoLoadingPrompt = true;
  TextVideoLoading = StringLibrary::GetString("top_up_video_reward_loadingvideo");
  const double start = App::Current().clock.RealNow();
  while (App::Current().clock.RealNow() - start < Patience) {
    if (AdNetworkFacade::Instance().RewardVideoAvailable()) {
      ShowVideo();
      co_return;
    }
    co_await NextFrame();
  }
  TextVideoLoading = StringLibrary::GetString("top_up_video_reward_loadingvideo_failed");
}

void UITopUpVideoReward::ShowVideo() {
  VisibleVideoReward = false;  // ignores further presses
  const char* placement = _type == Type::FreeGift ? "topUpFreeGift" : "tooUpRewardedVideo";
  AdNetworkFacade::Instance().ShowRewardedVideo({this, &UITopUpVideoReward::OnVideoWatched},
                                                {this, &UITopUpVideoReward::OnVideoFailed}, {}, placement);
}

void UITopUpVideoReward::OnVideoWatched() {
  SetVisible(false);
  PlayerPersistentState& state = PlayerState();
  const int reward = GameSettings::Instance()->VideoRewardAmount(), before = state.Coins();
  ParentBinding().AdaptableSectionSettings().PutOffInterstitial(state);
  state.SetCoins(before + reward);
  PlayerPersistentState::Save();
  if (_inGame) {
    ParentBinding().Game->EndScreen->OnTopUpVideoPaid(reward, before);
  } else {
    UIMainMenu& home = *ParentBinding().MainScrollView->MainMenu;
    home.ShowCoinReward(reward, before, home.CoinStartPosition.Get());
  }
  AnalyticsTrackerNew& analytics = AnalyticsTrackerNew::Instance();
  _type == Type::RewardVideo ? analytics.AddVideoTopUpWatched(_doubleVideoReward) : analytics.AddVideoFreeGiftWatched();
  analytics.AddAttributionVideoWatched();
}

void UITopUpVideoReward::OnVideoFailed() {
  SetVisible(false);
  if (_inGame) ParentBinding().Game->EndScreen->OnTopUpVideoFailed();
}

// ---- Reminders

void UITopUpVideoReward::RegisterNotification() {
  ParentBinding().RegisterForNotification({});
  Close();
}

std::string UITopUpVideoReward::NextFreeGiftText() {
  const int minutes = (PlayerPersistentState::Load().GiftSecondsLeft() + 59) / 60;
  return minutes <= 60 ? StringLibrary::FormatString("timer_m", minutes)
                       : StringLibrary::FormatString("timer_hm", minutes / 60, minutes % 60);
}

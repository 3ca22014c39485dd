#include "game/garage/store/ui_timed_offer.h"

#include <algorithm>

#include "game/core/frame_task_runner.h"
#include "game/core/string_library.h"
#include "game/core/utils.h"
#include "game/effects/audio_manager.h"
#include "game/garage/store/store_controller.h"
#include "game/menu/ui_main_menu.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/menu/ui_main_scroll_view.h"
#include "game/profile/iap_settings.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UITimedOffer, UIAbstractContext, FormattedPrice, TimeLeft)

UITimedOffer::UITimedOffer(UIMainMenuBinding& parentBinding) : UIAbstractContext(parentBinding) {
  parentBinding.onDisable.Add(this, &UITimedOffer::Stop);
}

void UITimedOffer::Stop() {
  for (int* task : {&_countdown, &_networkWatch}) FrameTaskRunner::End(*task, false);
}

void UITimedOffer::OnVisibilityChanged(bool visible) {
  Stop();
  if (!visible) return;
  AudioManager::Instance()->UIShowOffer();
  OnReceivedBillingProducts();
  _countdown = FrameTaskRunner::RunOnce(CountDown(), this);
  _networkWatch = FrameTaskRunner::RunOnce(ParentBinding().StoreController().WatchNetwork(), this);
}

Routine UITimedOffer::CountDown() {
  for (;; co_await Seconds(1)) {
    const double left = SecondsLeft();
    TimeLeft = TextOf(static_cast<int>(std::max(left, 0.0)));
    if (left < 0) {
      co_await NextFrame();  // waits, as it may still be in the middle of opening
      Close();
      co_return;
    }
  }
}

void UITimedOffer::Close() {
  const bool wasSeen = Visible();
  SetVisible(false);
  if (wasSeen) ParentBinding().MainScrollView->MainMenu->RefreshBanner();
}

std::string UITimedOffer::TextOf(int secondsLeft) const {
  return StringLibrary::FormatString("gem_pack_timer", secondsLeft / 60 % 60, secondsLeft % 60);
}

double UITimedOffer::SecondsOfLimitedOffer() const {
  const double minutes = IAPSettings::Instance()->LimitTimeOfferTimeMinutes();
  return Utils::FromEpochSeconds(PlayerState().lastLimitTimeOfferShowTime) + 60 * minutes - Utils::CurrentTime();
}

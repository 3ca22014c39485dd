// Offers a further reward for one more video, after a gift or a match.
#pragma once

#include <string>

#include "engine/time/routine.h"
#include "game/menu/ui_abstract_context.h"

class UITopUpVideoReward : public UIAbstractContext {
 public:
  enum class Type { FreeGift, RewardVideo };
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;

  static bool MayHaveVideo();
  // Does nothing if there is no video. inGame: over the end screen, which waits until this is closed.
  void Show(Type type, int coinReward, bool inGame, bool doubleVideoReward);
  void PlayVideoAd();
  void Close();
  void RegisterNotification();
  static std::string NextFreeGiftText();

  Pushed<std::string> TextTitle, TextBody, TextVideoLoading;
  Pushed<int> CoinRewarded;
  Pushed<bool> VisibleVideoReward, VisibleRegisterNotification, VisibleVideoLoadingPrompt, VisibleClose,
      VisibleDoubleVideoReward;

 protected:
  void OnVisibilityChanged(bool visible) override;
  Callback<> BackAction() override { return {this, &UITopUpVideoReward::Close}; }

 private:
  Routine WaitForVideo();
  void ShowVideo();
  void OnVideoWatched();
  void OnVideoFailed();

  Type _type = Type::FreeGift;
  bool _inGame = false, _doubleVideoReward = false;
  int _waiting = -1;  // a frame task
};

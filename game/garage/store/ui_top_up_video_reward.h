// One more reward for one more video, after a gift or a match.
#pragma once

#include "game/menu/ui_abstract_context.h"

class UITopUpVideoReward : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  enum class Type { FreeGift, RewardVideo };
  void Show(Type /*type*/, int /*reward*/, bool /*inGame*/, bool /*doubleVideoReward*/) {}
};

// Over a private match: its beginning, clocks and scores, its result, and the way back after a broken line.
#pragma once

#include <functional>

#include "game/menu/ui_abstract_context.h"

class UIGamePrivateMatch : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  // onFailed: the player could not come back.
  void StartReconnectionProcess(std::function<void()> onFailed) { _onFailed = std::move(onFailed); }

 private:
  std::function<void()> _onFailed;
};

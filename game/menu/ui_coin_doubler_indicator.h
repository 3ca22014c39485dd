// State of the coin doubler on the home page: an offer, the time left, or that it has expired.
#pragma once

#include <string>

#include "engine/time/routine.h"
#include "game/menu/ui_abstract_context.h"

class UICoinDoublerIndicator : public UIAbstractContext {
 public:
  explicit UICoinDoublerIndicator(UIMainMenuBinding& parentBinding);
  const ContextMembers& Members() const override;

  void Refresh();  // and keeps it up to date from now on
  void Reset();
  void UpdateCoinDoublerBubbleVisibility();  // after a change of the page
  void ShowCoinDoublerOffer();               // or says when it will be available again

 private:
  void KillUpdater();
  void UpdateVisibility();
  Routine KeepUpToDate();
  bool NeedShowBubble() const;

  Pushed<bool> VisibleCoinDoublerPrompt, VisibleCoinDoublerActive, VisibleCoinDoublerExpired;
  Pushed<std::string> CoinDoublerExpiredTime;
  int _updateTimeTaskID = -1;
};

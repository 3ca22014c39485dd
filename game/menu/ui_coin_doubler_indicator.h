// The sign of doubled coins on the home page: an offer, the time that is left, or that it is over.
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
  void UpdateCoinDoublerBubbleVisibility();  // the player has gone to another page
  void ShowCoinDoublerOffer();               // or when it is back

 private:
  void KillUpdater();
  void UpdateVisibility();
  Routine KeepUpToDate();
  bool NeedShowBubble() const;

  Pushed<bool> VisibleCoinDoublerPrompt, VisibleCoinDoublerActive, VisibleCoinDoublerExpired;
  Pushed<std::string> CoinDoublerExpiredTime;
  int _updateTimeTaskID = -1;
};

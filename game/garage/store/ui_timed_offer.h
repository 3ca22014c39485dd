// Base of offers with a time limit. Shows a countdown, and closes at its end.
#pragma once

#include <string>

#include "engine/time/routine.h"
#include "game/menu/ui_abstract_context.h"

class UITimedOffer : public UIAbstractContext {
 public:
  explicit UITimedOffer(UIMainMenuBinding& parentBinding);
  const ContextMembers& Members() const override;
  virtual void OnReceivedBillingProducts() = 0;  // shows the product and its price

  Pushed<std::string> FormattedPrice, TimeLeft;

 protected:
  void OnVisibilityChanged(bool visible) override;
  virtual double SecondsLeft() const = 0;
  virtual std::string TextOf(int secondsLeft) const;  // minutes and seconds
  void Close();                                       // in favour of the next banner of the home page
  int MinutesLeft() const { return static_cast<int>(SecondsLeft() / 60); }
  // Remaining time of the current limited offer, by the device's clock.
  double SecondsOfLimitedOffer() const;

 private:
  Routine CountDown();
  void Stop();
  int _countdown = -1, _networkWatch = -1;  // frame tasks
};

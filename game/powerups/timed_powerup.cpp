#include "game/powerups/timed_powerup.h"

#include "engine/object/app.h"

REGISTER_TYPE(TimedPowerupTimeModifier)

void TimedPowerup::Describe(Description& d) {
  BasePowerup::Describe(d);
  d.Field("_time", &TimedPowerup::LifeTime);
}

void TimedPowerup::Run() {
  _enabledTime = GetApp().clock.UnscaledNow();
  Start(EndInTime());
}

Routine TimedPowerup::EndInTime() {
  co_await Seconds(LifeTime);
  UpdateState(Trigger::Disable);
}

float TimedPowerup::TimeLeft() const {
  return LifeTime - static_cast<float>(GetApp().clock.UnscaledNow() - _enabledTime);
}

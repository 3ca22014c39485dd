// Power-ups with a limited duration.
#pragma once

#include "game/powerups/base_powerup.h"
#include "game/powerups/powerup_stats_modifier.h"

class TimedPowerup : public BasePowerup {
 public:
  static void Describe(Description& d);

  float LifeTime = 10;     // seconds from Run to the end
  float TimeLeft() const;  // in real seconds

 protected:
  void Run() override;

 private:
  Routine EndInTime();

  double _enabledTime = 0;  // real time at which it was fired
};

class TimedPowerupTimeModifier final : public PowerupNumberModifier<TimedPowerup, float> {
 public:
  TimedPowerupTimeModifier() : PowerupNumberModifier(&TimedPowerup::LifeTime, 5) {}
};

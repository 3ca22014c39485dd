// A bubble that blocks all damage. Fired again, it bursts and pushes nearby cars away.
#pragma once

#include "game/powerups/toggle_powerup.h"

class Shield final : public TogglePowerup {
 public:
  static constexpr uint8_t SHIELD_FORCE_RPC = 16;
  static void Describe(Description& d);

  float PushForce = 20;  // metres per second, at the centre

  static void CreatePushForce(const Table& push, const NetworkMessageInfo& info);  // on every peer, for its own cars

 protected:
  void Run() override;
  void SecondAction() override;
  void OnEnded() override;

 private:
  void Burst();
  void SendPush() const;

  float _relativeScale = 0.3f;  // of the bubble, per metre of the car's diagonal
  float _pushRadius = 4;        // metres
};

class ShieldPushForceModifier final : public PowerupNumberModifier<Shield, float> {
 public:
  ShieldPushForceModifier() : PowerupNumberModifier(&Shield::PushForce, 10) {}
};

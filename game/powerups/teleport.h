// Moves its vehicle to a place ahead: a portal comes over it, it vanishes, and appears there a moment later. The
// owner's peer chooses the place and tells the others by a call through the car.
#pragma once

#include "engine/math/vector.h"
#include "game/powerups/base_powerup.h"
#include "game/powerups/powerup_stats_modifier.h"

class ParticleSystem;
class Table;

class Teleport final : public BasePowerup {
 public:
  static constexpr int TELEPORT_RPC_ID = 0;  // marks its calls among those that cars receive
  static void Describe(Description& d);

  bool TelefragEnabled = false;  // destroys cars at the destination
  float TelefragRadius = 3;
  float RoughDistance() const { return _roughDistance; }
  float TimeToLeave() const { return _preDelayTime + _delayTime; }
  float TimeToArrive() const { return TimeToLeave() + _telefragTime; }

 protected:
  void Run() override;
  void OnEnded() override;

 private:
  Routine Leave();
  void Vanish();
  Routine ChoosePlace();
  void StowPortal();
  Vector3 GetDestination() const;
  void RpcCallback(const Table& table, Car& car);
  Routine Appear();
  void OnVehicleAppear();

  // Set in its template.
  float _preDelayTime = 0.5f, _delayTime = 2, _telefragTime = 2;   // seconds: portal, its way to the car, hidden
  float barrelDestroyRadius = 2.5f, landMineDestroyRadius = 2.5f;  // metres around the exit
  float barrelImmuneTime = 0.2f;                                   // seconds after the arrival
  float _roughDistance = 6;                                        // metres ahead
  Ref<ParticleSystem> _prePortal, _portal;

  Vector3 _portalLocalPosition;
  Vector3 _oldPosition, _teleportPosition;
  bool _hasVanished = false;
  bool _vehicleReadyToAppear = false;  // the destination is known
};

class TelefragModifier final : public PowerupStatsModifier {
 protected:
  void OnApplyModification() override { GetObject().Find<Teleport>()->TelefragEnabled = true; }
};
class TelefragRadiusModifier final : public PowerupNumberModifier<Teleport, float> {
 public:
  TelefragRadiusModifier() : PowerupNumberModifier(&Teleport::TelefragRadius, 1.5f) {}
};

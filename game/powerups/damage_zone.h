// Fire that a vehicle carries with it: burns cars that touch it, until it is put out. Some kinds go out for a while
// when their vehicle is hit hard.
#pragma once

#include "game/effects/particle_map.h"
#include "game/powerups/damage_trackers.h"
#include "game/powerups/toggle_powerup.h"

class DamageZoneNeutralizerBase;

class DamageZone final : public TogglePowerup {
 public:
  static constexpr int DAMAGE_ZONE_RPC_ID = 2;  // marks its calls among those that cars receive
  static void Describe(Description& d);

  int Damage = 25;

  void Neutralise(DamageZoneNeutralizerBase& neutraliser);  // call when water reaches it

  void OnCollision(bool isDamageCollision, const Vector3& relativeVelocity) override;
  void OnFrame() override;
  void OnTriggerBegin(Collider& other) override;
  void OnTriggerEnd(Collider& other) override { _trackers.Leave(other); }

 protected:
  void Run() override;
  void OnEnded() override;

 private:
  void RpcCallback(const Table& table, Car& car);  // the owner's peer reports that it went out for a while
  Routine BeOff();
  Routine PutOut(float seconds);
  void TriggerParticleEffects(int particleId, float duration);
  void ShowInactive(bool inactive);
  bool IsBurning() const { return PowerupState() == State::Active && !_inactive && !_neutralise; }

  // Set in its template.
  float _damageIntervalInSeconds = 0.25f;
  float _disabledDurationIfHit = 0;                        // seconds; 0: hits don't put it out
  float _disableCollisionRelativeVelocityThreashold = 10;  // metres per second
  ParticleMap _hitParticleMap;                             // at each of the positions, when a hit puts it out
  std::vector<Ref<SceneObject>> _inactiveIndicators;       // shown to the player in the meantime
  std::vector<Ref<Transform>> _particlePositions;

  DamageTrackers _trackers;
  RoutineHandle _inactive, _neutralise;
};

class DamageZoneDamageModifier final : public PowerupNumberModifier<DamageZone, int> {
 public:
  DamageZoneDamageModifier() : PowerupNumberModifier(&DamageZone::Damage, 2) {}
};

// The directions in which a zone burns, each with its own flames. Belongs on the zone's object.
class ShockShieldDirection : public Component {
 public:
  static void Describe(Description& d);
  void EnableShockShieldDirection(const std::vector<int>& enableIndex);
  void OnCreate() override { UpdateShockShieldDirection(); }

 private:
  struct ShockShieldDirectionConfig {
    static void Describe(Description& d);
    bool enabled = false;
    Ref<SceneObject> inactiveCone, directionRoot;  // shown before it is fired, and its flames
  };
  void UpdateShockShieldDirection();

  std::vector<ShockShieldDirectionConfig> _shockShieldDirectionConfigs;
};

class ShockShieldDirectionModifier final : public PowerupStatsModifier {
 public:
  static void Describe(Description& d);

 protected:
  void OnApplyModification() override;

 private:
  std::vector<int> _activeDirections;
};

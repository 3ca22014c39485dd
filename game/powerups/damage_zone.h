// Fire that a vehicle carries with it: it burns whoever gets into it, until it is put out. Some go out for a while when
// their vehicle is hit hard.
#pragma once

#include "game/effects/particle_map.h"
#include "game/powerups/damage_trackers.h"
#include "game/powerups/toggle_powerup.h"

class DamageZoneNeutralizerBase;

class DamageZone final : public TogglePowerup {
 public:
  static constexpr int DAMAGE_ZONE_RPC_ID = 2;  // among what cars are told of by tables
  static void Describe(Description& d);

  int Damage = 25;

  void Neutralise(DamageZoneNeutralizerBase& neutraliser);  // water has reached it

  void OnCollision(bool isDamageCollision, const Vector3& relativeVelocity) override;
  void OnFrame() override;
  void OnTriggerBegin(Collider& other) override;
  void OnTriggerEnd(Collider& other) override { _trackers.Leave(other); }

 protected:
  void Run() override;
  void OnEnded() override;

 private:
  void RpcCallback(const Table& table, Car& car);  // its own peer has seen it go off
  Routine BeOff();
  Routine PutOut(float seconds);
  void TriggerParticleEffects(int particleId, float duration);
  void ShowInactive(bool inactive);
  bool IsBurning() const { return PowerupState() == State::Active && !_inactive && !_neutralise; }

  // Set in its template.
  float _damageIntervalInSeconds = 0.25f;
  float _disabledDurationIfHit = 0;                        // seconds; 0: nothing puts it off
  float _disableCollisionRelativeVelocityThreashold = 10;  // metres per second
  ParticleMap _hitParticleMap;                             // at each of the positions, when it goes off
  std::vector<Ref<SceneObject>> _inactiveIndicators;       // tell the player meanwhile
  std::vector<Ref<Transform>> _particlePositions;

  DamageTrackers _trackers;
  RoutineHandle _inactive, _neutralise;
};

class DamageZoneDamageModifier final : public PowerupNumberModifier<DamageZone, int> {
 public:
  DamageZoneDamageModifier() : PowerupNumberModifier(&DamageZone::Damage, 2) {}
};

// The sides to which a zone burns: each has its own flames. Beside the zone.
class ShockShieldDirection : public Component {
 public:
  static void Describe(Description& d);
  void EnableShockShieldDirection(const std::vector<int>& enableIndex);
  void OnCreate() override { UpdateShockShieldDirection(); }

 private:
  struct ShockShieldDirectionConfig {
    static void Describe(Description& d);
    bool enabled = false;
    Ref<SceneObject> inactiveCone, directionRoot;  // what is seen of it before, and its fire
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

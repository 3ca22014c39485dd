// Power-ups that are on for a time: flames, spikes, a bubble. Some can be cancelled, and then leave a projectile
// behind.
#pragma once

#include "game/powerups/timed_powerup.h"
#include "game/powerups/weapons/projectile_library.h"

class Table;
struct NetworkMessageInfo;

class TogglePowerup : public TimedPowerup, public IArmed {
 public:
  static constexpr uint8_t PROJECTILE_RPC = 15;
  static void Describe(Description& d);

  bool Fires(uint8_t projectileIndex) const override { return _cancelProjectile.Is(projectileIndex); }
  void Init(Car& owner, int weaponLevel, Type powerupType, int modifierConfiguration) override;
  // On every peer: creates what a cancelled power-up leaves behind.
  static void CreateProjectile(const Table& shot, const NetworkMessageInfo& info);

 protected:
  void Run() override;
  void SecondAction() override;
  void OnEnded() override { SetToggleEnabled(false); }
  void SetToggleEnabled(bool enabled);
  void FitToCar(float relativeScale);  // scales its objects; relativeScale: per metre of the car's diagonal
  const std::vector<Ref<SceneObject>>& ObjectsToEnable() const { return _objectsToEnable; }

 private:
  void SendProjectile();

  bool _runInPhysicsLoop = false;  // its objects have colliders, which must not shift the car's centre of mass
  std::vector<Ref<SceneObject>> _objectsToEnable;  // active while it is on
  ProjectileMap _cancelProjectile;
  Vector3 _spawnOffset;      // of the projectile, in the power-up's space
  bool _persistent = false;  // the projectile stays in the arena
};

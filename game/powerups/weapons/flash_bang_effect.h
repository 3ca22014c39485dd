// A rocket that bursts high above, and blinds all players who see it, except the one who fired it.
#pragma once

#include "engine/math/curve.h"
#include "engine/math/vector.h"
#include "engine/time/ease.h"
#include "game/effects/particle_map.h"
#include "game/powerups/weapons/abstract_spawnable_weapon.h"

class PlayerCar;
class Renderer;
class Transform;

class FlashBangEffect final : public AbstractSpawnableWeapon {
 public:
  static void Describe(Description& d);
  void OnDisable() override;

 protected:
  void Init(const Table& shot) override;

 private:
  Routine Fire(Vector3 velocity);
  void BlindWhoSees(const Vector3& explodePosition);
  Routine Glow();

  // Set in its template. _lifeTime is also the duration of the blindness.
  Curve _fadeCurve;       // strength of the blindness by the fraction of that time
  float screenRange = 0;  // how far off the screen it still blinds, as a fraction of the screen
  Ref<Transform> _rocket, _flash, _screenGlow;
  float _rocketFlyTime = 1, _flyHeight = 10;
  Ease _flyEase = Ease::InQuart;
  ParticleMap _smokeBurst;
  float _flashLifeTime = 1.5f;

  Ref<PlayerCar> _blinded;  // the driver that this flash has blinded
};

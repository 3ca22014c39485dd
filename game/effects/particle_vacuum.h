// Makes the particles of its object fly to a counter, such as coins, gems and stars that were won.
//
//   ParticleVacuum::Play(ParticleLibraryConsts::UI_PARTICLE_SYSTEM_COIN_VACUUM_ID, 50, chest, counter);
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "engine/math/curve.h"
#include "engine/object/component.h"
#include "engine/object/event.h"

class Description;
class ParticleSystem;

class ParticleVacuum : public Component {
 public:
  static void Describe(Description& d);

  // Plays an effect that has a ParticleVacuum. seconds: 0 for the effect's usual time. Returns null if there is no such
  // effect.
  static ParticleVacuum* Play(int effect, int count, const Vector3& start, const Vector3& target, float seconds = 0);

  // Set both right after Play; each effect flies only once.
  void SetTargetPosition(const Vector3& position) { _targetPosition = position; }
  void SetParticleCount(int count) { _particleCount = std::min(_maxParticles, count); }
  int ParticleCount() const { return _particleCount; }
  Callback<> onParticleDeath;  // called for each particle that arrives

  void OnStart() override;

 private:
  // The flight of one particle; Particle::seed is its index.
  struct Flight {
    Vector3 goal;
    float speed, progress;
  };
  Routine TickSounds();
  Routine Fly();
  void Aim();
  void Pull();
  static void PlayCountSound(const std::string& name);

  float _initialDelay = 0.1f, _particleDelay = 0.01f;  // seconds before the first emission sound, and between two
  int _maxSpawnSounds = 20;
  std::string _emitSound, _killSound;
  Vector3 _targetPosition;
  float _radius = 1;     // around the target
  float _spawnTime = 2;  // seconds
  Vector2 _delayRange{1, 1}, _speedRange{1, 1};
  Curve _tweenCurve = Curve::EaseInOut();
  int _maxParticles = 30, _particleCount = 0;
  Ref<ParticleSystem> _particleSystem;
  std::vector<Flight> _flights;
};

// Lets the particles beside it fly into a counter: coins, gems and stars that were won.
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

  // Plays an effect that has one, for so many seconds; 0: for its own time. None where the effect is missing.
  static ParticleVacuum* Play(int effect, int count, const Vector3& start, const Vector3& target, float seconds = 0);

  // Both are to be set at once; it flies once only.
  void SetTargetPosition(const Vector3& position) { _targetPosition = position; }
  void SetParticleCount(int count) { _particleCount = std::min(_maxParticles, count); }
  int ParticleCount() const { return _particleCount; }
  Callback<> onParticleDeath;  // one has arrived

  void OnStart() override;

 private:
  // What one particle is about, by its seed.
  struct Flight {
    Vector3 goal;
    float speed, progress;
  };
  Routine TickSounds();
  Routine Fly();
  void Aim();
  void Pull();
  static void PlayCountSound(const std::string& name);

  float _initialDelay = 0.1f, _particleDelay = 0.01f;  // seconds before the sounds of the emission, and between them
  int _maxSpawnSounds = 20;
  std::string _emitSound, _killSound;
  Vector3 _targetPosition;
  float _radius = 1;     // round the target
  float _spawnTime = 2;  // seconds
  Vector2 _delayRange{1, 1}, _speedRange{1, 1};
  Curve _tweenCurve = Curve::EaseInOut();
  int _maxParticles = 30, _particleCount = 0;
  Ref<ParticleSystem> _particleSystem;
  std::vector<Flight> _flights;
};

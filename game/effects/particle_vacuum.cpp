#include "game/effects/particle_vacuum.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/particle_system.h"
#include "game/effects/audio_manager.h"
#include "game/effects/particle_library.h"

REGISTER_TYPE(ParticleVacuum)

void ParticleVacuum::Describe(Description& d) {
  FIELDS(d, ParticleVacuum, _initialDelay, _particleDelay, _maxSpawnSounds, _emitSound, _killSound, _radius, _spawnTime,
         _delayRange, _speedRange, _tweenCurve, _maxParticles);
}

ParticleVacuum* ParticleVacuum::Play(int effect, int count, const Vector3& start, const Vector3& target,
                                     float seconds) {
  const ParticleInstance* stream = seconds > 0 ? ParticleLibrary::OneShotInstantiate(effect, start, seconds, {}, false)
                                               : ParticleLibrary::OneShotInstantiate(effect, start);
  auto* vacuum = stream ? stream->Source()->FindDown<ParticleVacuum>() : nullptr;
  if (!vacuum) return nullptr;
  vacuum->SetParticleCount(count);
  vacuum->SetTargetPosition(target);
  return vacuum;
}

void ParticleVacuum::OnStart() {
  _particleSystem = GetObject().Find<ParticleSystem>();
  _particleSystem->cap = _particleCount;
  Start(TickSounds());
  Start(Fly());
}

void ParticleVacuum::PlayCountSound(const std::string& name) {
  if (auto audio = AudioManager::Instance(); audio && !name.empty()) audio->PlayCountSound(name);
}

Routine ParticleVacuum::TickSounds() {
  co_await Seconds(_initialDelay);
  for (int i = 0; i < std::min(_particleCount, _maxSpawnSounds); ++i) {
    PlayCountSound(_emitSound);
    co_await Seconds(_particleDelay);
  }
}

Routine ParticleVacuum::Fly() {
  co_await Seconds(_spawnTime);
  _particleSystem->Stop();
  Aim();
  while (true) {
    co_await EndOfFrame();
    Pull();
  }
}

void ParticleVacuum::Aim() {
  Random& random = GetApp().decoration;
  for (Particle& particle : _particleSystem->Particles()) {
    particle.seed = static_cast<int>(_flights.size());
    particle.lifeTime = particle.age + 100;
    particle.velocity = {};
    _flights.push_back({_targetPosition + random.InUnitSphere() * _radius, random.Range(_speedRange.x, _speedRange.y),
                        -random.Range(_delayRange.x, _delayRange.y)});
  }
}

void ParticleVacuum::Pull() {
  const float seconds = GetApp().clock.Delta();
  for (Particle& particle : _particleSystem->Particles()) {
    Flight& flight = _flights[particle.seed];
    if (flight.progress <= 1) {
      particle.position = LerpUnclamped(particle.position, flight.goal, _tweenCurve.Evaluate(flight.progress));
      flight.progress += flight.speed * seconds;
    } else if (particle.lifeTime > 0) {
      particle.lifeTime = 0;
      PlayCountSound(_killSound);
      onParticleDeath();
    }
  }
}

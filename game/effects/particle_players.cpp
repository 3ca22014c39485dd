#include "game/effects/particle_players.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "engine/render/particle_system.h"
#include "game/effects/audio_manager.h"
#include "game/effects/particle_library.h"

REGISTER_TYPE(PlayParticle)
REGISTER_TYPE(SpawnParticleOnEnable)
REGISTER_TYPE(ParticleEmission)
REGISTER_TYPE(AlignParticleRotation)

namespace {
void PlaySound(const std::string& name) {
  if (auto audio = AudioManager::Instance(); audio && !name.empty()) audio->PlaySound(name);
}
}  // namespace

// ---- Frames of clips

void PlayParticle::Describe(Description& d) {
  FIELDS(d, PlayParticle, _animationEvents, _bakeEvents);
  d.Operation("EmitParticle", &PlayParticle::EmitParticle).ForShow();
}

void PlayParticle::TimedEvent::Describe(Description& d) {
  using E = TimedEvent;
  FIELDS(d, E, targetClip, audioClipName, frame, spawnPoint, lifeTime, particleMap, particleSystem);
}

void PlayParticle::OnCreate() { _animation = GetObject().Find<ClipPlayer>(); }

void PlayParticle::OnLateFrame() {
  if (_bakeEvents || !_animation) return;
  for (size_t i = 0; i < _animationEvents.size(); ++i) {
    TimedEvent& event = _animationEvents[i];
    const ClipState* state = event.targetClip ? _animation->State(event.targetClip->Name()) : nullptr;
    if (!state) continue;
    const float time = state->Time();
    if (time < event.lastTime) event.hasFired = false;  // the clip began again
    const float last = std::exchange(event.lastTime, time);
    auto frameAt = [state](float time) { return static_cast<int>(std::floor(time * state->FrameRate() - 0.5f)); };
    // Slow devices may skip it. A larger jump sets the clip to its end for players who join later.
    const bool isJump = time - last > 1.01 * Clock::MaxFrame;  // sums of frame times have rounding errors
    const bool isPassed = frameAt(last) < event.frame && frameAt(time) > event.frame && !isJump;
    if ((frameAt(time) != event.frame && !isPassed) || event.hasFired) continue;
    event.hasFired = true;
    EmitParticle(static_cast<int>(i));
  }
}

void PlayParticle::EmitParticle(int index) {
  if (index < 0 || index >= static_cast<int>(_animationEvents.size())) return;
  const TimedEvent& event = _animationEvents[index];
  if (event.particleMap.IsSet()) {
    ParticleInstance* instance = ParticleLibrary::OneShotInstantiate(
        event.particleMap.HashID(), event.spawnPoint->Position(), event.lifeTime, {}, false);
    Transform* place = instance ? instance->GetTransform() : nullptr;
    if (place && event.particleMap.AlignRotation()) place->SetRotation(event.spawnPoint->Rotation());
  }
  if (event.particleSystem) event.particleSystem->Play();
  PlaySound(event.audioClipName);
}

// ---- Activation

void SpawnParticleOnEnable::Describe(Description& d) {
  using T = SpawnParticleOnEnable;
  FIELDS(d, T, _particleMap, _offset, _isDynamicObject, soundEffect);
  d.Operation("Play", &T::Play).ForShow();
}

void SpawnParticleOnEnable::Play() {
  _particleMap.Spawn(GetTransform().Position() + _offset);
  PlaySound(soundEffect);
}

void SpawnParticleOnEnable::OnEnable() {
  if (!_isDynamicObject) Play();
}

void SpawnParticleOnEnable::OnStart() {
  if (_isDynamicObject) Start(PlayWhenPlaced());
}

Routine SpawnParticleOnEnable::PlayWhenPlaced() {
  co_await EndOfFrame();
  Play();
}

// ---- Particle systems on the same object

void ParticleEmission::Describe(Description& d) {
  FIELDS(d, ParticleEmission, _partcleSystem);
  d.Operation("Emit", &ParticleEmission::Emit);
}

void ParticleEmission::Emit(bool emit) {
  if (emit) {
    _partcleSystem->Play();
  } else {
    _partcleSystem->Stop();
  }
}

void AlignParticleRotation::Describe(Description& d) { FIELDS(d, AlignParticleRotation, _particleSystem); }

void AlignParticleRotation::OnFrame() {
  _particleSystem->anyRotation = false;
  _particleSystem->startRotation = GetTransform().Rotation();
}

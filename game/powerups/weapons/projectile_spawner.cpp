#include "game/powerups/weapons/projectile_spawner.h"

#include "engine/math/scalar.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "game/effects/audio_manager.h"
#include "game/powerups/weapons/projectile_manager.h"
#include "game/powerups/weapons/shot.h"
#include "game/vehicles/car.h"

REGISTER_TYPE(ProjectileSpawner)

void ProjectileSpawner::Describe(Description& d) {
  FIELDS(d, ProjectileSpawner, _projectileMap, _spawnGuide, _spawnFrequencyInSeconds, _numSpawnOnDeath, _randomOffset,
         _audioProperties, _onSpawn);
}

void ProjectileSpawner::AudioProperties::Describe(Description& d) {
  FIELDS(d, AudioProperties, specialAudioType, startSpecialSecondsBefore, stopSpecialSecondsAfter, projectileSound);
}

void ProjectileSpawner::OnEnable() {
  _vehicle = GetObject().FindUp<Car>();
  _startTime = GetApp().clock.UnscaledNow();
}

void ProjectileSpawner::OnFrame() {
  const auto elapsed = static_cast<float>(GetApp().clock.UnscaledNow() - _startTime);
  _progress = _spawnFrequencyInSeconds > 0 ? Clamp01(elapsed / _spawnFrequencyInSeconds) : 1;
  // Plays from some seconds before a launch until some seconds after it.
  if (elapsed > _spawnFrequencyInSeconds - _audioProperties.startSpecialSecondsBefore) {
    SetSpecialAudioPlaying(true);
  } else if (elapsed > _audioProperties.stopSpecialSecondsAfter) {
    SetSpecialAudioPlaying(false);
  }
  if (_progress < 1) return;
  _onSpawn();
  SpawnProjectile();
  _startTime = GetApp().clock.UnscaledNow();
}

void ProjectileSpawner::OnDisable() {
  if (!ProjectileManager::MatchGoesOn()) return;
  ProjectileManager::NoteLastShots(*_vehicle, *this);
  for (int i = 0; i < _numSpawnOnDeath; ++i) SpawnProjectile();
  SetSpecialAudioPlaying(false);
}

void ProjectileSpawner::SpawnProjectile() {
  auto audio = AudioManager::Instance();
  if (audio && !_audioProperties.projectileSound.empty()) {
    audio->PlaySoundAtTransformAndForget(_audioProperties.projectileSound, _vehicle->GetTransform());
  }
  auto manager = ProjectileManager::Instance();
  if (!manager || !_vehicle->LocalControl()) return;
  const Vector3 aside = _spawnGuide->Right() * GetApp().random.Range(-_randomOffset, _randomOffset);
  manager->RPCPersistent(_projectileMap, ProjectileManager::Ahead(*_vehicle, _spawnGuide->Position() + aside),
                         _vehicle->ViewID(), 0, {{Shot::KEY_FORWARD, _spawnGuide->Forward()}});
}

void ProjectileSpawner::SetSpecialAudioPlaying(bool playing) {
  constexpr float FadeOutTime = 3;
  auto audio = AudioManager::Instance();
  const auto type = _audioProperties.specialAudioType;
  if (playing == _playingSpecialAudio || !audio || type == AudioTypes::AudioSpecialType::none) return;
  _playingSpecialAudio = playing;
  if (playing) {
    audio->StartSpecial(_vehicle->GetTransform(), type);
  } else {
    audio->StopSpecial(_vehicle->GetTransform(), type, FadeOutTime);
  }
}

// Equipment that leaves projectiles in the arena at intervals, and several at the vehicle's death. Each peer runs the
// timer and plays the sounds; the one that controls the vehicle creates the projectiles.
#pragma once

#include <string>

#include "engine/object/component.h"
#include "engine/object/event.h"
#include "game/effects/audio_types.h"
#include "game/powerups/weapons/projectile_library.h"

class Car;

class ProjectileSpawner : public Component, public IArmed {
 public:
  static void Describe(Description& d);

  float Progress() const { return _progress; }  // 0 to 1, from one launch to the next

  bool Fires(uint8_t projectileIndex) const override { return _projectileMap.Is(projectileIndex); }

  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  struct AudioProperties {
    static void Describe(Description& d);
    AudioTypes::AudioSpecialType specialAudioType = AudioTypes::AudioSpecialType::none;  // played around each launch
    float startSpecialSecondsBefore = 3;
    float stopSpecialSecondsAfter = 3;
    std::string projectileSound;
  };
  void SpawnProjectile();
  void SetSpecialAudioPlaying(bool playing);

  // Set in its template.
  ProjectileMap _projectileMap;
  Ref<Transform> _spawnGuide;
  float _spawnFrequencyInSeconds = 30;  // in real time
  int _numSpawnOnDeath = 0;
  float _randomOffset = 5;  // greatest distance to either side, in metres
  AudioProperties _audioProperties;
  WiredEvent<> _onSpawn;

  Ref<Car> _vehicle;
  double _startTime = 0;  // real time of the last launch
  float _progress = 0;
  bool _playingSpecialAudio = false;
};

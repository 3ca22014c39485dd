// Gear of a vehicle that leaves something in the arena now and then, and more of it when the vehicle goes. Each peer
// counts for itself and plays the sounds; the one that controls the vehicle lays what is laid.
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
    AudioTypes::AudioSpecialType specialAudioType = AudioTypes::AudioSpecialType::none;  // sounds round each launch
    float startSpecialSecondsBefore = 3;
    float stopSpecialSecondsAfter = 3;
    std::string projectileSound;
  };
  void SpawnProjectile();
  void SetSpecialAudioPlaying(bool playing);

  // Set in its template.
  ProjectileMap _projectileMap;
  Ref<Transform> _spawnGuide;
  float _spawnFrequencyInSeconds = 30;  // of real time
  int _numSpawnOnDeath = 0;
  float _randomOffset = 5;  // metres to either side, at most
  AudioProperties _audioProperties;
  WiredEvent<> _onSpawn;

  Ref<Car> _vehicle;
  double _startTime = 0;  // of the present count; real time
  float _progress = 0;
  bool _playingSpecialAudio = false;
};

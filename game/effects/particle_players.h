// Components that play effects at certain moments.
#pragma once

#include <string>
#include <vector>

#include "engine/animation/clip_player.h"
#include "engine/object/component.h"
#include "game/effects/particle_map.h"

class Description;
class ParticleSystem;

// Plays effects at given frames of its object's animation clips.
class PlayParticle : public Component {
 public:
  static void Describe(Description& d);

  struct TimedEvent {
    static void Describe(Description& d);

    Ref<AnimationClip> targetClip;
    std::string audioClipName;  // sound group; empty: none
    int frame = 0;              // of the clip
    Ref<Transform> spawnPoint;
    float lifeTime = 1;
    ParticleMap particleMap;
    Ref<ParticleSystem> particleSystem;  // played too

    float lastTime = -1;    // of the clip, in the last frame
    bool hasFired = false;  // since the clip started
  };

  const std::vector<TimedEvent>& AnimationEvents() const { return _animationEvents; }
  void EmitParticle(int index);  // clips may also call it

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  std::vector<TimedEvent> _animationEvents;
  bool _bakeEvents = false;  // the clips call EmitParticle, so their times need not be checked
  Ref<ClipPlayer> _animation;
};

// Plays an effect when its object is activated.
class SpawnParticleOnEnable : public Component {
 public:
  static void Describe(Description& d);
  void Play();
  void OnEnable() override;
  void OnStart() override;

 private:
  Routine PlayWhenPlaced();

  ParticleMap _particleMap;
  Vector3 _offset;
  bool _isDynamicObject = false;  // another component positions it first; plays only once
  std::string soundEffect;
};

// Lets animations and other components turn a particle system on and off.
class ParticleEmission : public Component {
 public:
  static void Describe(Description& d);
  void Emit(bool emit);

 private:
  Ref<ParticleSystem> _partcleSystem;
};

// Gives new particles the rotation of their object.
class AlignParticleRotation : public Component {
 public:
  static void Describe(Description& d);
  void OnFrame() override;

 private:
  Ref<ParticleSystem> _particleSystem;
};

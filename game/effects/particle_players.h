// Components that play effects at their moment.
#pragma once

#include <string>
#include <vector>

#include "engine/animation/clip_player.h"
#include "engine/object/component.h"
#include "game/effects/particle_map.h"

class Description;
class ParticleSystem;

// At frames of the animation clips of its object.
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
    Ref<ParticleSystem> particleSystem;  // is played as well

    float lastTime = -1;    // of the clip, when it was looked at last
    bool hasFired = false;  // in this pass of the clip
  };

  const std::vector<TimedEvent>& AnimationEvents() const { return _animationEvents; }
  void EmitParticle(int index);  // the clips themselves may call it

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  std::vector<TimedEvent> _animationEvents;
  bool _bakeEvents = false;  // the clips call, and need no watching
  Ref<ClipPlayer> _animation;
};

// Whenever its object is switched on.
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
  bool _isDynamicObject = false;  // it is put in its place by somebody else first, and plays once
  std::string soundEffect;
};

// Lets animations and other components switch an emission.
class ParticleEmission : public Component {
 public:
  static void Describe(Description& d);
  void Emit(bool emit);

 private:
  Ref<ParticleSystem> _partcleSystem;
};

// Particles begin as their object is turned.
class AlignParticleRotation : public Component {
 public:
  static void Describe(Description& d);
  void OnFrame() override;

 private:
  Ref<ParticleSystem> _particleSystem;
};

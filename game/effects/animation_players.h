// Components that keep the clips of their object's ClipPlayer running.
#pragma once

#include <string>
#include <vector>

#include "engine/animation/clip_player.h"
#include "engine/object/component.h"

class Description;

// All clips in turn, each time it is switched on.
class PlayQueuedAnimations : public Component {
 public:
  static void Describe(Description& d);
  void OnEnable() override;

 private:
  Ref<ClipPlayer> _animation;
  std::vector<Ref<AnimationClip>> _clips;
};

// Any clip, and another when it has ended.
class PlayRandomAnimations : public Component {
 public:
  static void Describe(Description& d);

  void Play();
  void StopAnimations();                            // what runs runs to its end
  void PlayNextAnimation(const std::string& name);  // that one next, and then none
  void Stop();

  void OnEnable() override;

 private:
  Routine PlayAny();
  Routine PlayOne(std::string name);

  std::vector<Ref<AnimationClip>> _clips;
  Ref<ClipPlayer> _animation;
  bool _playAutomatically = false;
};

// Lets clips and wired events be heard: each names a group of content/sounds.
class SoundOfClips : public Component {
 public:
  static void Describe(Description& d);
  void PlaySound(std::string group);
};

// Faces one way of the world whatever carries it.
class AlignToWorldVector : public Component {
 public:
  static void Describe(Description& d);
  void OnMoved() override { _hasMoved = true; }
  void OnLateFrame() override;

 private:
  Vector3 _vector{0, 1, 0};
  bool _hasMoved = true;
};

// Components that play the clips of a ClipPlayer on the same object.
#pragma once

#include <string>
#include <vector>

#include "engine/animation/clip_player.h"
#include "engine/object/component.h"

class Description;

// Plays all clips in turn each time it is enabled.
class PlayQueuedAnimations : public Component {
 public:
  static void Describe(Description& d);
  void OnEnable() override;

 private:
  Ref<ClipPlayer> _animation;
  std::vector<Ref<AnimationClip>> _clips;
};

// Plays random clips, one after the other.
class PlayRandomAnimations : public Component {
 public:
  static void Describe(Description& d);

  void Play();
  void StopAnimations();                            // the current clip plays to its end
  void PlayNextAnimation(const std::string& name);  // after the current clip, plays this one and then stops
  void Stop();

  void OnEnable() override;

 private:
  Routine PlayAny();
  Routine PlayOne(std::string name);

  std::vector<Ref<AnimationClip>> _clips;
  Ref<ClipPlayer> _animation;
  bool _playAutomatically = false;
};

// Plays sounds for clips and wired events. Each names a group in content/sounds.
class SoundOfClips : public Component {
 public:
  static void Describe(Description& d);
  void PlaySound(std::string group);
};

// Keeps facing one direction in world space, however its parent turns.
class AlignToWorldVector : public Component {
 public:
  static void Describe(Description& d);
  void OnMoved() override { _hasMoved = true; }
  void OnLateFrame() override;

 private:
  Vector3 _vector{0, 1, 0};
  bool _hasMoved = true;
};

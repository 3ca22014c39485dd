// Components that play the animation clips of their object: on demand, periodically, and with events of their own.
#pragma once

#include <string>
#include <vector>

#include "engine/animation/clip_player.h"
#include "engine/object/component.h"
#include "engine/object/event.h"

class Description;

// Plays clips, also independently of the game's time scale.
class PlayAnimation : public Component {
 public:
  static void Describe(Description& d);

  // The default clip where no name is given.
  void Play();
  void PlayTimeScaleIndependent(const std::string& name);
  void PlayTimeScaleIndependent();
  void ResetAnimation(const std::string& name);  // shows the clip's first moment and stays there
  void ResetAnimation();
  void SetAnimationState(bool value);  // plays or resets

 private:
  ClipPlayer& Player();
  std::string DefaultClip();

  bool _playTimeScaleIndependent = false;
  Ref<ClipPlayer> _animation;  // null: the one on this object
};

// Plays the object's animation for ever, with pauses of random length.
class PlayAnimationPeriodically : public Component {
 public:
  static void Describe(Description& d);
  void OnStart() override;

 private:
  Routine Play();

  float _startWaitingTime = 0;  // seconds
  float _periodMinTime = 5, _periodMaxTime = 10;
};

// Replaces the events of clips by events that call this component.
class ExternalAnimationEvent : public Component {
 public:
  static void Describe(Description& d);

  struct TimedEvent {
    static void Describe(Description& d);
    Ref<AnimationClip> targetClip;
    int frame = 0;
    std::string stringParam;
  };
  const std::vector<TimedEvent>& AnimationEvents() const { return _animationEvents; }

  void RunEvent(std::string data);  // has an effect only if the content wired a listener
  void OnCreate() override;

  WiredEvent<std::string> evt;

 private:
  std::vector<TimedEvent> _animationEvents;
};

namespace Utils {
// Plays a clip through a tween, from its start to its end.
void PlayUsingTween(ClipPlayer& animation, const std::string& clipName);
}  // namespace Utils

// Plays the animation clips of one object, one at a time and in game time.
#pragma once

#include <string_view>
#include <vector>

#include "engine/animation/animation_clip.h"
#include "engine/object/component.h"

// Playback state of one clip. Setting the time jumps: events in between are not called.
class ClipState {
 public:
  explicit ClipState(AnimationClip& clip) : _clip(&clip) {}

  AnimationClip& Clip() const { return *_clip; }
  std::string Name() const { return _clip->Name(); }
  float Length() const { return _clip->Length(); }  // seconds
  float FrameRate() const { return _clip->FrameRate(); }

  bool IsEnabled() const { return _isEnabled; }  // also false at the end, where the last pose stays
  void SetEnabled(bool enabled);
  float Time() const { return _time; }  // seconds
  void SetTime(float time);
  float NormalisedTime() const;  // 0 at the start to 1 at the end
  void SetNormalisedTime(float time) { SetTime(time * Length()); }
  void SetNormalisedSpeed(float speed) { _speed = speed * Length(); }  // clips per second; 0: paused

 private:
  friend class ClipPlayer;
  void Restart();
  void Run(float time);
  float NextEventTime() const;  // infinite if there is none
  void Pose(SceneObject& root);
  void FindTargets(SceneObject& root);

  Ref<AnimationClip> _clip;
  std::vector<Ref<SceneObject>> _targets;  // one for each track; found at the first pose
  float _time = 0;
  float _speed = 1;
  bool _isEnabled = false;
  bool _isPosed = false;   // the objects are posed for the current time
  bool _isAtStart = true;  // events at time 0 are still to be called
};

// Calls on an inactive object take effect when it is activated.
class ClipPlayer : public Component {
 public:
  // Plays a clip from the start at normal speed, and stops every other clip. An unknown name does nothing.
  void Play();  // the default clip
  void Play(std::string_view name);
  void Queue(std::string_view name);  // after all clips that play or wait
  void Stop();                        // the last pose stays
  bool IsPlaying() const;

  std::vector<ClipState>& States();         // in the order of the content
  ClipState* State(std::string_view name);  // null for an unknown clip
  ClipState* DefaultState();                // null without clips

  // Poses the objects now, without calling events.
  void Sample();
  // Whether the default clip plays whenever this is enabled.
  void SetPlaysByItself(bool plays) { _playsByItself = plays; }

  void OnEnable() override;
  void OnDisable() override;
  static void Describe(Description& d);

 private:
  struct Playing;
  void Play(ClipState* state);
  void Advance();
  void Advance(ClipState& state, float seconds);
  void CallEvents(const AnimationClip& clip, float time);

  std::vector<Ref<AnimationClip>> _clips;
  Ref<AnimationClip> _defaultClip;  // by default the first one
  bool _playsByItself = false;
  bool _onlyShows = false;      // decoration: not animated in unattended Apps
  bool _fromAnyMoment = false;  // the default clip begins at a random time, so that similar objects don't move in step

  std::vector<ClipState> _states;  // made at their first use
  std::vector<std::string> _queue;
  int _begunIn = -1;       // the frame in which a clip began; time runs from the next one on
  bool _isLive = false;    // between the enable and disable callbacks
  bool _isChosen = false;  // a clip was started before the enable callback
};

// Plays the animation clips of one object, in game time and one at a time.
#pragma once

#include <string_view>
#include <vector>

#include "engine/animation/animation_clip.h"
#include "engine/object/component.h"

// How far one clip of a ClipPlayer is. Setting the time is a jump: what lies between happens not.
class ClipState {
 public:
  explicit ClipState(AnimationClip& clip) : _clip(&clip) {}

  AnimationClip& Clip() const { return *_clip; }
  std::string Name() const { return _clip->Name(); }
  float Length() const { return _clip->Length(); }  // seconds
  float FrameRate() const { return _clip->FrameRate(); }

  bool IsEnabled() const { return _isEnabled; }  // false also at the end; the last pose stays
  void SetEnabled(bool enabled);
  float Time() const { return _time; }  // seconds
  void SetTime(float time);
  float NormalisedTime() const;  // 0 at the start to 1 at the end
  void SetNormalisedTime(float time) { SetTime(time * Length()); }
  void SetNormalisedSpeed(float speed) { _speed = speed * Length(); }  // clips per second; 0 holds it

 private:
  friend class ClipPlayer;
  void Restart();
  void Run(float time);
  float NextEventTime() const;  // beyond the end when there is none
  void Pose(SceneObject& root);
  void FindTargets(SceneObject& root);

  Ref<AnimationClip> _clip;
  std::vector<Ref<SceneObject>> _targets;  // one for each track, from the first pose on
  float _time = 0;
  float _speed = 1;
  bool _isEnabled = false;
  bool _isPosed = false;   // the objects stand as they do at this time
  bool _isAtStart = true;  // events of the first moment are still to come
};

// On an inactive object all calls are harmless and show when it is activated.
class ClipPlayer : public Component {
 public:
  // From the start and at normal speed; stops every other clip. A name that no clip has plays nothing.
  void Play();  // the default clip
  void Play(std::string_view name);
  void Queue(std::string_view name);  // when all that plays or waits before it has ended
  void Stop();                        // the last pose stays
  bool IsPlaying() const;

  // In the order of the content. None when there is no such clip.
  std::vector<ClipState>& States();
  ClipState* State(std::string_view name);
  ClipState* DefaultState();

  // Sets the pose of the enabled clips now and calls no events.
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
  Ref<AnimationClip> _defaultClip;  // the first unless the content says it
  bool _playsByItself = false;
  bool _onlyShows = false;      // nothing depends on what it moves: it stands still where nobody looks
  bool _fromAnyMoment = false;  // the default clip begins there, so that many alike don't move in step

  std::vector<ClipState> _states;  // made at their first use
  std::vector<std::string> _queue;
  int _begunIn = -1;       // a frame in which a clip began: time runs from the next one on
  bool _isLive = false;    // between the enable and the disable call
  bool _isChosen = false;  // somebody asked for a clip before the enable call
};

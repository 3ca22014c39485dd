/*
 * Plays clips on demand, at intervals and with events attached. PlayAnimation either lets the clip
 * player run by its own clock or has a tween move the clip's time, which makes it independent of
 * the time scale. Those tweens carry the component as their id, so that its next call can stop
 * them. ExternalAnimationEvent writes events into the clips that name RunEvent as their receiver.
 */
#include "game/core/play_animation.h"

#include <map>

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/time/tween.h"

REGISTER_TYPE(PlayAnimation)
REGISTER_TYPE(PlayAnimationPeriodically)
REGISTER_TYPE(ExternalAnimationEvent)

namespace {

// The clip's own clock stands still while the tween moves its time.
Tween RunByTween(ClipPlayer& player, ClipState& state) {
  player.Play(state.Name());
  state.SetNormalisedSpeed(0);
  player.Sample();
  Ref<ClipPlayer> animation(player);
  // The tween outlives this call, so its functions hold a Ref and the clip's name, and look the
  // state up at each step.
  const std::string name = state.Name();
  auto place = [animation, name] { return animation->State(name)->NormalisedTime(); };
  auto show = [animation, name](float time) {
    animation->State(name)->SetNormalisedTime(time);
    animation->Sample();
  };
  // Linear easing over the clip's own length keeps its natural speed: a clip of 2 seconds started
  // at 0 stands at 0.5 after one second.
  return player.GetApp().Part<Tweens>().To(player, place, show, 1, state.Length()).Ease(Ease::Linear);
}

}  // namespace

void Utils::PlayUsingTween(ClipPlayer& animation, const std::string& clipName) {
  if (ClipState* state = animation.State(clipName)) RunByTween(animation, *state);
}

void PlayAnimation::Describe(Description& d) {
  FIELDS(d, PlayAnimation, _playTimeScaleIndependent, _animation);
  d.Operation("Play", &PlayAnimation::Play).Operation("SetAnimationState", &PlayAnimation::SetAnimationState);
}

ClipPlayer& PlayAnimation::Player() {
  // Looked up on first use when none was assigned; the object must then have a ClipPlayer, as the
  // result is dereferenced.
  if (!_animation) _animation = GetObject().Find<ClipPlayer>();
  return *_animation;
}

std::string PlayAnimation::DefaultClip() {
  ClipState* state = Player().DefaultState();
  return state ? state->Name() : "";
}

// Each of these stops the tween of an earlier call, since two tweens would fight over one clip.

void PlayAnimation::Play() {
  GetApp().Part<Tweens>().Kill(this);
  Player().Play();
}

void PlayAnimation::PlayTimeScaleIndependent(const std::string& name) {
  ClipState* state = Player().State(name);
  if (!state) return;
  GetApp().Part<Tweens>().Kill(this);
  RunByTween(Player(), *state).Unscaled().Id(this);
}

void PlayAnimation::PlayTimeScaleIndependent() { PlayTimeScaleIndependent(DefaultClip()); }

void PlayAnimation::ResetAnimation(const std::string& name) {
  ClipState* state = Player().State(name);
  if (!state) return;
  GetApp().Part<Tweens>().Kill(this);
  Player().Play(name);
  // Sampling has to come before the state is disabled: it puts the clip's pose on the object,
  // which then stays without the clip running on.
  Player().Sample();
  state->SetEnabled(false);
}

void PlayAnimation::ResetAnimation() { ResetAnimation(DefaultClip()); }

void PlayAnimation::SetAnimationState(bool value) {
  if (!value) return ResetAnimation();
  _playTimeScaleIndependent ? PlayTimeScaleIndependent() : Play();
}

void PlayAnimationPeriodically::Describe(Description& d) {
  using P = PlayAnimationPeriodically;
  FIELDS(d, P, _startWaitingTime, _periodMinTime, _periodMaxTime);
}

void PlayAnimationPeriodically::OnStart() { Start(Play()); }

Routine PlayAnimationPeriodically::Play() {
  Ref<ClipPlayer> animation = GetObject().Find<ClipPlayer>();
  if (_startWaitingTime > 0) co_await Seconds(_startWaitingTime);
  while (true) {
    animation->Play();
    // The pause counts from the start of the clip, not from its end. With limits 2 and 5, Play is
    // called again after 2 to 5 seconds, even if the clip still runs.
    co_await Seconds(GetApp().decoration.Range(_periodMinTime, _periodMaxTime));
  }
}

void ExternalAnimationEvent::TimedEvent::Describe(Description& d) {
  FIELDS(d, TimedEvent, targetClip, frame, stringParam);
}

void ExternalAnimationEvent::Describe(Description& d) {
  FIELDS(d, ExternalAnimationEvent, _animationEvents, evt);
  d.Operation("RunEvent", &ExternalAnimationEvent::RunEvent);
}

void ExternalAnimationEvent::OnCreate() {
  // Grouped by clip, so that each clip gets all its events in a single SetEvents call.
  std::map<AnimationClip*, std::vector<ClipEvent>> events;
  for (const TimedEvent& one : _animationEvents) {
    if (AnimationClip* clip = one.targetClip.Get()) {
      // Turns a frame number into a time: frame 45 at 30 frames a second gives 1.5 seconds.
      events[clip].push_back({one.frame / clip->FrameRate(), "RunEvent", one.stringParam});
    }
  }
  for (auto& [clip, own] : events) clip->SetEvents(std::move(own));
}

void ExternalAnimationEvent::RunEvent(std::string data) {
  if (evt.WiredCount() > 0) evt(std::move(data));
}

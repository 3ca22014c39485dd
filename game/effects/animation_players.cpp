#include "game/effects/animation_players.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "game/effects/audio_manager.h"

REGISTER_TYPE(PlayQueuedAnimations)
REGISTER_TYPE(PlayRandomAnimations)
REGISTER_TYPE(SoundOfClips)
REGISTER_TYPE(AlignToWorldVector)

void PlayQueuedAnimations::Describe(Description& d) { FIELDS(d, PlayQueuedAnimations, _animation, _clips); }

void PlayQueuedAnimations::OnEnable() {
  const std::string& name = GetObject().Name();
  if (!_animation) {
    GetApp().log.Warning("No animation assigned to PlayQueuedAnimations", name);
    SetEnabled(false);
    return;
  }
  for (auto& clip : _clips) {
    if (clip) _animation->Queue(clip->Name());
    if (!clip) GetApp().log.Warning(name + " has a empty animation", name);
  }
}

void PlayRandomAnimations::Describe(Description& d) {
  using T = PlayRandomAnimations;
  FIELDS(d, T, _clips, _animation, _playAutomatically);
  d.Operation("Play", &T::Play).Operation("Stop", &T::Stop).Operation("StopAnimations", &T::StopAnimations);
}

// Each time, as disabling it stops the routine.
void PlayRandomAnimations::OnEnable() {
  if (_playAutomatically && !GetApp().Settings().unattended) Play();
}

void PlayRandomAnimations::Play() { Start(PlayAny()); }

void PlayRandomAnimations::StopAnimations() { StopAll(); }

void PlayRandomAnimations::PlayNextAnimation(const std::string& name) {
  StopAll();
  Start(PlayOne(name));
}

void PlayRandomAnimations::Stop() {
  StopAll();
  _animation->Stop();
}

Routine PlayRandomAnimations::PlayAny() {
  while (true) {
    co_await EndOfFrame();
    // The ClipPlayer may lack a clip: then the others are tried, and all of them again in the next frame.
    std::vector<Ref<AnimationClip>> left = _clips;
    GetApp().decoration.Shuffle(left);
    for (; !left.empty() && !_animation->IsPlaying(); left.pop_back()) {
      if (left.back()) _animation->Play(left.back()->Name());
    }
  }
}

Routine PlayRandomAnimations::PlayOne(std::string name) {
  while (_animation->IsPlaying()) co_await EndOfFrame();
  _animation->Play(name);
}

void AlignToWorldVector::Describe(Description& d) {
  FIELDS(d, AlignToWorldVector, _vector);
  d.Order({.late = 50});
}

void AlignToWorldVector::OnLateFrame() {
  if (!_hasMoved) return;
  GetTransform().SetForward(_vector);
  _hasMoved = false;
}

void SoundOfClips::Describe(Description& d) { d.Operation("PlaySound", &SoundOfClips::PlaySound); }

void SoundOfClips::PlaySound(std::string group) { AudioManager::Instance()->PlaySound(group); }

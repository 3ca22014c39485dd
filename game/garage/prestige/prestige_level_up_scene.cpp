#include "game/garage/prestige/prestige_level_up_scene.h"

#include "engine/object/app.h"
#include "engine/render/camera.h"
#include "engine/render/particle_system.h"
#include "engine/time/tween.h"
#include "game/core/play_animation.h"
#include "game/core/string_extensions.h"
#include "game/garage/prestige/prestige_animation_binding.h"
#include "game/ui_framework/context_members.h"
#include "game/ui_framework/ui_spawner.h"

BINDABLE(PrestigeLevelUpSceneContext, UIContext, PrestigeCrate, PrestigeCamera, PowerupParent, VehicleParent,
         PowerupGlowVisible, VehicleGlowVisible, OnAnimationEvent)

void PrestigeLevelUpSceneContext::OnAnimationEvent(std::string evt) {
  if (FastEqual(evt, "activate_powerup")) OnActivatePowerup();
  if (FastEqual(evt, "enable_contents")) OnEnableBoxContents();
}

namespace {

// Stops at a moment of its default clip, from 0 (start) to 1 (end).
void Rewind(const Ref<ClipPlayer>& animation, float moment = 0) {
  if (!animation) return App::Current().log.Warning("null animation");
  animation->SetPlaysByItself(false);
  animation->Play();
  if (ClipState* state = animation->DefaultState()) state->SetNormalisedTime(moment);
  animation->Sample();
  animation->Stop();
}

// Also drops queued clips.
void PlayNow(const Ref<ClipPlayer>& animation, const Ref<AnimationClip>& clip) {
  if (!animation || !clip) return;
  animation->Stop();
  animation->Play(clip->Name());
}

void SkipToEnd(const Ref<ClipPlayer>& animation, const Ref<AnimationClip>& clip) {
  PlayNow(animation, clip);
  ClipState* state = animation && clip ? animation->State(clip->Name()) : nullptr;
  if (!state) return;
  state->SetNormalisedTime(1);
  animation->Sample();
}

// Centres the prize and scales it down to what fits on screens of all aspect ratios.
void FitIn(SceneObject& prize) {
  constexpr Vector3 Room{0, 1.95f, 3.1f};
  Transform& transform = prize.GetTransform();
  const Box bounds = BoundsOf(prize);
  const Vector3 scale = transform.LocalScale(), size = Scale({0, bounds.Max().y, bounds.Size().z}, scale);
  transform.SetLocalScale(scale * ScaleToFit(size, Room));
  const Vector3 middle = transform.LocalRotation() * Scale(bounds.centre, transform.LocalScale());
  transform.SetLocalPosition({-middle.x, 0, -middle.z});
}

}  // namespace

void PrestigeLevelUpSceneView::Initialise(Ref<PrestigeAnimationBinding> binding) {
  _animationBinding = std::move(binding);
  const Ref<SceneObject> crate = _context.PrestigeCrate.Get(), camera = _context.PrestigeCamera.Get();
  if (camera) {
    _camera = camera->Find<Camera>();
    _cameraAnimation = camera->Find<ClipPlayer>();
  }
  if (crate) _crateAnimation = crate->Find<ClipPlayer>();
  Reset();
  _context.OnActivatePowerup.Add(this, &PrestigeLevelUpSceneView::OnActivatePowerup);
  _context.OnEnableBoxContents.Add(this, &PrestigeLevelUpSceneView::OnEnableBoxContents);
}

void PrestigeLevelUpSceneView::Shutdown() {
  _context.OnActivatePowerup.Remove(this, &PrestigeLevelUpSceneView::OnActivatePowerup);
  _context.OnEnableBoxContents.Remove(this, &PrestigeLevelUpSceneView::OnEnableBoxContents);
}

bool PrestigeLevelUpSceneView::SceneVisible() const { return _camera && _camera->IsEnabled(); }
void PrestigeLevelUpSceneView::SetSceneVisible(bool visible) {
  if (_camera) _camera->SetEnabled(visible);
}

// ---- The crate

void PrestigeLevelUpSceneView::Reset() {
  _targetState = TargetState::Deployed;
  if (_cameraAnimation) App::Current().Part<Tweens>().Kill(_cameraAnimation.Get());
  Rewind(_crateAnimation);
  Rewind(_cameraAnimation);
  _context.PowerupGlowVisible = false;
  _context.VehicleGlowVisible = false;
}

void PrestigeLevelUpSceneView::Deploy() {
  Rewind(_crateAnimation);
  Rewind(_cameraAnimation);
  const auto& clips = _animationBinding->Crate();
  PlayNow(_crateAnimation, clips.deploy);
  if (_crateAnimation && clips.waitForClick) _crateAnimation->Queue(clips.waitForClick->Name());
  PlayCamera(_animationBinding->Camera().deploy);
}

void PrestigeLevelUpSceneView::Open() {
  _targetState = TargetState::Opened;
  PlayNow(_crateAnimation, _animationBinding->Crate().open);
  if (!_isContentsVehicle) PlayCamera(_animationBinding->Camera().lookUp);
}

void PrestigeLevelUpSceneView::SkipCurrentAnimation() {
  if (_targetState == TargetState::Deployed) {
    PlayNow(_crateAnimation, _animationBinding->Crate().waitForClick);
    SkipCamera(_animationBinding->Camera().deploy);
  } else if (_targetState == TargetState::Opened) {
    SkipToEnd(_crateAnimation, _animationBinding->Crate().open);
    if (!_isContentsVehicle) SkipCamera(_animationBinding->Camera().lookUp);
    OnEnableBoxContents();
    SetInstanceAnimating(true);
  }
}

void PrestigeLevelUpSceneView::PlayCamera(const Ref<AnimationClip>& clip) {
  if (!_cameraAnimation || !clip) return;
  App::Current().Part<Tweens>().Kill(_cameraAnimation.Get());
  Utils::PlayUsingTween(*_cameraAnimation, clip->Name());
}

// Stops the running camera clip first, which would move the camera back.
void PrestigeLevelUpSceneView::SkipCamera(const Ref<AnimationClip>& clip) {
  if (_cameraAnimation) App::Current().Part<Tweens>().Kill(_cameraAnimation.Get());
  SkipToEnd(_cameraAnimation, clip);
}

// ---- What is in it

void PrestigeLevelUpSceneView::Attach(SceneObject& instance, bool isVehicle) {
  _isContentsVehicle = isVehicle;
  if (_currentInstance) {
    App::Current().log.Info("Existing instance not detached. Detaching manually");
    Detach(*_currentInstance);
  }
  _currentInstance = &instance;
  Transform& transform = instance.GetTransform();
  const Quaternion rotation = transform.LocalRotation();
  const Vector3 scale = transform.LocalScale();
  const Ref<SceneObject> parent = isVehicle ? _context.VehicleParent.Get() : _context.PowerupParent.Get();
  instance.SetParent(parent.Get());
  transform.SetLocalPosition({});
  transform.SetLocalRotation(rotation);
  transform.SetLocalScale(scale);
  if (!isVehicle) FitIn(instance);
  for (ClipPlayer* player : instance.FindAllDown<ClipPlayer>(SceneObject::Search::All)) {
    _instanceAnimations.push_back(player);
  }
  for (ParticleSystem* particles : instance.FindAllDown<ParticleSystem>(SceneObject::Search::All)) {
    _instanceParticles.push_back(particles);
  }
  instance.SetActive(false);
  SetInstanceAnimating(false);
  if (_targetState == TargetState::Opened) ShowNext();
}

// Shows the next prize. The crate is open already, so this plays another clip, or none.
void PrestigeLevelUpSceneView::ShowNext() {
  const Ref<AnimationClip>& next = _animationBinding->Crate().next;
  if (next) return PlayNow(_crateAnimation, next);
  OnEnableBoxContents();
  SetInstanceAnimating(true);
}

void PrestigeLevelUpSceneView::Detach(SceneObject& instance) {
  if (_currentInstance != &instance) return;
  instance.SetActive(false);
  _currentInstance = nullptr;
  _instanceAnimations.clear();
  _instanceParticles.clear();
}

void PrestigeLevelUpSceneView::SetInstanceAnimating(bool animating) {
  constexpr float Loaded = 1;  // last frame of the clip, with the projectile loaded
  for (const Ref<ClipPlayer>& player : _instanceAnimations) {
    if (player) animating ? player->Play() : Rewind(player, Loaded);
  }
  for (const Ref<ParticleSystem>& particles : _instanceParticles) {
    if (!particles) continue;
    if (!animating) particles->playOnAwake = false;
    animating ? particles->Play() : particles->Stop();
  }
}

void PrestigeLevelUpSceneView::OnEnableBoxContents() {
  (_isContentsVehicle ? _context.VehicleGlowVisible : _context.PowerupGlowVisible) = true;
  if (_currentInstance) _currentInstance->SetActive(true);
}

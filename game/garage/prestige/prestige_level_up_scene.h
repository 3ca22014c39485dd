// The crate with the prizes of a level, and its camera.
#pragma once

#include <string>
#include <vector>

#include "engine/animation/clip_player.h"
#include "engine/object/event.h"
#include "engine/object/scene_object.h"
#include "game/ui_framework/context.h"
#include "game/ui_framework/context_values.h"

class Camera;
class ParticleSystem;
class PrestigeAnimationBinding;

class PrestigeLevelUpSceneContext : public UIContext {
 public:
  const ContextMembers& Members() const override;
  void OnAnimationEvent(std::string evt);  // of the crate's clips

  ReadBack<Ref<SceneObject>> PrestigeCrate, PrestigeCamera;
  ReadBack<Ref<SceneObject>> PowerupParent, VehicleParent;  // parents of the prizes
  Pushed<bool> PowerupGlowVisible, VehicleGlowVisible;
  Event<> OnEnableBoxContents, OnActivatePowerup;
};

class PrestigeLevelUpSceneView : public Referable {
 public:
  explicit PrestigeLevelUpSceneView(PrestigeLevelUpSceneContext& context) : _context(context) {}
  void Initialise(Ref<PrestigeAnimationBinding> binding);
  void Shutdown();

  bool SceneVisible() const;
  void SetSceneVisible(bool visible);

  void Reset();
  void Deploy();  // the crate falls, and waits
  void Open();
  // Attaches the prize that is shown. An event of the crate's clip makes it visible.
  void Attach(SceneObject& instance, bool isVehicle);
  void Detach(SceneObject& instance);
  void SkipCurrentAnimation();

 private:
  enum class TargetState { None, Deployed, Opened };  // end state for skipping

  void ShowNext();
  void SetInstanceAnimating(bool animating);
  void OnEnableBoxContents();
  void OnActivatePowerup() { SetInstanceAnimating(true); }
  void PlayCamera(const Ref<AnimationClip>& clip);
  void SkipCamera(const Ref<AnimationClip>& clip);

  PrestigeLevelUpSceneContext& _context;
  Ref<PrestigeAnimationBinding> _animationBinding;
  Ref<Camera> _camera;
  Ref<ClipPlayer> _crateAnimation, _cameraAnimation;
  Ref<SceneObject> _currentInstance;
  std::vector<Ref<ClipPlayer>> _instanceAnimations;
  std::vector<Ref<ParticleSystem>> _instanceParticles;
  bool _isContentsVehicle = false;
  TargetState _targetState = TargetState::None;
};

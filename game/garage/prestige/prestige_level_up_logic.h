// Sequence of a level-up: shows the reached levels one after the other, with their prizes one by one.
#pragma once

#include <optional>

#include "engine/object/event.h"
#include "engine/object/scene_object.h"
#include "game/garage/prestige/level_prizes.h"

class PrestigeAnimationBinding;
class PrestigeLevelUpMainScreenView;
class PrestigeLevelUpQueue;
class PrestigeLevelUpSceneView;
class PrestigeLevelUpUIView;
class VehicleLibrary;

class PrestigeLevelUpLogic : public Referable {
 public:
  struct Views {
    PrestigeLevelUpSceneView& sceneView;
    PrestigeLevelUpUIView& uiView;
    PrestigeLevelUpMainScreenView& mainView;
  };
  PrestigeLevelUpLogic(PrestigeLevelUpQueue& queue, const Views& views) : _queue(queue), _views(views) {}
  void Initialise(Ref<PrestigeAnimationBinding> animationBinding, Ref<VehicleLibrary> vehicles);
  void Shutdown();

  void Add(int level, int currentlyOwnedGems);
  Event<> OnClosed;

 private:
  enum class State { Off, Intro, AwaitingOpen, ViewingPrizes };

  void ShowNewLevelOrClose();
  bool Advance();  // false if this level has nothing left
  void CreateInstances();
  void ShowIntro();
  void ShowAndClearPowerup();
  void ShowAndClearVehicle();
  void ShowAndClearSkin();
  void Hide();
  void DestroyInstance(Ref<SceneObject>& instance);
  void DestroyInstances();

  void OnClickAdvance();
  void OnClickHome();
  void OnClickGacha();
  void OnClickSelectCar();
  void KeepMenuBehind();
  void OnTriggerDeploy();
  void OnSkip();
  void OnShowGems();

  PrestigeLevelUpQueue& _queue;
  Views _views;
  Ref<PrestigeAnimationBinding> _animationBinding;
  Ref<VehicleLibrary> _vehicles;
  std::optional<LevelPrizes> _currentPrizes;  // of the level on screen
  struct {
    Ref<SceneObject> powerup, vehicle, skin;
  } _prizeInstances;
  State _state = State::Off;
};

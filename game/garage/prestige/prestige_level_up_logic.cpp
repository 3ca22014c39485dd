#include "game/garage/prestige/prestige_level_up_logic.h"

#include "engine/content/layers.h"
#include "engine/content/template.h"
#include "engine/physics/physics.h"
#include "game/core/material_modifier.h"
#include "game/effects/audio_manager.h"
#include "game/garage/prestige/prestige_animation_binding.h"
#include "game/garage/prestige/prestige_level_up_main_screen_view.h"
#include "game/garage/prestige/prestige_level_up_queue.h"
#include "game/garage/prestige/prestige_level_up_scene.h"
#include "game/garage/prestige/prestige_level_up_ui.h"
#include "game/library/vehicle_library.h"

void PrestigeLevelUpLogic::Initialise(Ref<PrestigeAnimationBinding> animationBinding, Ref<VehicleLibrary> vehicles) {
  _animationBinding = std::move(animationBinding);
  _vehicles = std::move(vehicles);
  PrestigeLevelUpUIView& ui = _views.uiView;
  ui.OnClickAdvance.Add(this, &PrestigeLevelUpLogic::OnClickAdvance);
  ui.OnClickHome.Add(this, &PrestigeLevelUpLogic::OnClickHome);
  ui.OnClickGacha.Add(this, &PrestigeLevelUpLogic::OnClickGacha);
  ui.OnClickSelectCar.Add(this, &PrestigeLevelUpLogic::OnClickSelectCar);
  ui.OnTriggerDeployCrate.Add(this, &PrestigeLevelUpLogic::OnTriggerDeploy);
  ui.OnSkip.Add(this, &PrestigeLevelUpLogic::OnSkip);
  ui.OnTriggerShowGems.Add(this, &PrestigeLevelUpLogic::OnShowGems);
}

void PrestigeLevelUpLogic::Shutdown() {
  PrestigeLevelUpUIView& ui = _views.uiView;
  ui.OnClickAdvance.Remove(this, &PrestigeLevelUpLogic::OnClickAdvance);
  ui.OnClickHome.Remove(this, &PrestigeLevelUpLogic::OnClickHome);
  ui.OnClickGacha.Remove(this, &PrestigeLevelUpLogic::OnClickGacha);
  ui.OnClickSelectCar.Remove(this, &PrestigeLevelUpLogic::OnClickSelectCar);
  ui.OnTriggerDeployCrate.Remove(this, &PrestigeLevelUpLogic::OnTriggerDeploy);
  ui.OnSkip.Remove(this, &PrestigeLevelUpLogic::OnSkip);
  ui.OnTriggerShowGems.Remove(this, &PrestigeLevelUpLogic::OnShowGems);
}

// ---- From level to level

void PrestigeLevelUpLogic::Add(int level, int currentlyOwnedGems) {
  _queue.Enqueue(level, currentlyOwnedGems, *_vehicles);
  if (!_currentPrizes) ShowNewLevelOrClose();
}

void PrestigeLevelUpLogic::ShowNewLevelOrClose() {
  _state = State::Intro;
  DestroyInstances();
  _currentPrizes = _queue.Dequeue();
  if (!Advance()) Hide();
}

bool PrestigeLevelUpLogic::Advance() {
  if (!_currentPrizes) return false;
  if (_state == State::Intro) {
    CreateInstances();
    ShowIntro();
    _state = State::AwaitingOpen;
  } else if (_currentPrizes->powerup) {
    ShowAndClearPowerup();
  } else if (_currentPrizes->vehicle) {
    ShowAndClearVehicle();
    DestroyInstance(_prizeInstances.powerup);
  } else if (_currentPrizes->skin) {
    ShowAndClearSkin();
    DestroyInstance(_prizeInstances.powerup);
    DestroyInstance(_prizeInstances.vehicle);
  } else {
    return false;
  }
  return true;
}

void PrestigeLevelUpLogic::ShowIntro() {
  AudioManager::Instance()->StartPrestigeSequence();
  AudioManager::Instance()->PlaySound("UILevelUpBigger");
  _views.mainView.OnShowPrestigeLevelUp();
  _views.sceneView.Reset();
  _views.sceneView.SetSceneVisible(true);
  _views.uiView.ShowIntro(_currentPrizes->level);
}

void PrestigeLevelUpLogic::Hide() {
  _currentPrizes.reset();
  _views.sceneView.SetSceneVisible(false);
  _views.uiView.OnReturnToMainMenu();
  _views.mainView.OnReturnToMainMenu();
  _state = State::Off;
  DestroyInstances();
  OnClosed();
}

// ---- The prizes

void PrestigeLevelUpLogic::CreateInstances() {
  const auto create = [](const Ref<Template>& original) {
    SceneObject& copy = Instantiate(*original, {.prepare = [](SceneObject& made) { made.SetActive(false); }});
    SetLayerOfTree(copy, App::Current().Part<Physics>().GetLayers().Number("3d menu"));
    return Ref<SceneObject>(&copy);
  };
  if (const Ref<LeveledPowerup>& powerup = _currentPrizes->powerup) {
    const auto* definition = powerup->GetDefinition(_currentPrizes->powerupLevel);
    const Ref<Template> model = !definition ? nullptr : definition->canned ? definition->canned : definition->powerUp;
    if (model) {
      _prizeInstances.powerup = create(model);
    } else {
      App::Current().log.Warning("No powerup prefab found for powerup \"" + powerup->Name() + "\" level " +
                                 std::to_string(_currentPrizes->powerupLevel));
      _currentPrizes->powerup = nullptr;
    }
  }
  if (const VehicleDefinition* vehicle = _currentPrizes->vehicle) {
    _prizeInstances.vehicle = create(vehicle->rootModel);
    _prizeInstances.vehicle->GetTransform().SetLocalScale(vehicle->modelScale);
  }
  const Ref<Template> token = _animationBinding->SkinTokenPrefab();
  if (_currentPrizes->skin && token) {
    _prizeInstances.skin = create(token);
    auto* look = _prizeInstances.skin->FindDown<MaterialModifier>(SceneObject::Search::All);
    if (look) look->SetTexture(_currentPrizes->skin->SkinTexture());
  }
}

void PrestigeLevelUpLogic::ShowAndClearPowerup() {
  if (_prizeInstances.powerup) _views.sceneView.Attach(*_prizeInstances.powerup, false);
  const Ref<LeveledPowerup> powerup = std::exchange(_currentPrizes->powerup, nullptr);
  _views.uiView.ShowPowerup(*powerup, std::exchange(_currentPrizes->powerupLevel, 0));
}

void PrestigeLevelUpLogic::ShowAndClearVehicle() {
  if (_prizeInstances.vehicle) _views.sceneView.Attach(*_prizeInstances.vehicle, true);
  _views.uiView.ShowVehicle(*std::exchange(_currentPrizes->vehicle, nullptr));
}

void PrestigeLevelUpLogic::ShowAndClearSkin() {
  if (_prizeInstances.skin) _views.sceneView.Attach(*_prizeInstances.skin, false);
  _currentPrizes->skin = nullptr;
  _views.uiView.ShowSkin();
}

void PrestigeLevelUpLogic::DestroyInstance(Ref<SceneObject>& instance) {
  if (!instance) return;
  _views.sceneView.Detach(*instance);
  Destroy(*instance);
  instance = nullptr;
}

void PrestigeLevelUpLogic::DestroyInstances() {
  DestroyInstance(_prizeInstances.powerup);
  DestroyInstance(_prizeInstances.vehicle);
  DestroyInstance(_prizeInstances.skin);
}

// ---- Events of the screen

void PrestigeLevelUpLogic::OnClickAdvance() {
  if (_state == State::AwaitingOpen) {
    if (!Advance()) _views.uiView.ShowGems();
    AudioManager::Instance()->AdvancePrestigeSequence();
    _views.sceneView.Open();
    _state = State::ViewingPrizes;
  } else if (_state == State::ViewingPrizes && !Advance()) {
    ShowNewLevelOrClose();
  }
}

// Drops the remaining levels, so that they don't appear after a later level-up.
void PrestigeLevelUpLogic::OnClickHome() {
  _queue.Clear();
  Hide();
  _views.mainView.OnSelectHome();
}

void PrestigeLevelUpLogic::OnClickGacha() {
  OnClickAdvance();
  _views.mainView.OnSelectGacha();
  KeepMenuBehind();
}

void PrestigeLevelUpLogic::OnClickSelectCar() {
  const std::string vehicleName = _currentPrizes ? _currentPrizes->vehicleName : "";
  OnClickAdvance();
  if (!vehicleName.empty()) _views.mainView.OnSelectVehicle(vehicleName);
  KeepMenuBehind();
}

// Locks the menu again: it has changed pages and would take input, though more prizes follow.
void PrestigeLevelUpLogic::KeepMenuBehind() {
  if (_currentPrizes) _views.mainView.OnShowPrestigeLevelUp();
}

void PrestigeLevelUpLogic::OnTriggerDeploy() { _views.sceneView.Deploy(); }

void PrestigeLevelUpLogic::OnSkip() {
  _views.uiView.SkipCurrentAnimation();
  _views.sceneView.SkipCurrentAnimation();
}

void PrestigeLevelUpLogic::OnShowGems() {
  const int gems = _currentPrizes ? std::exchange(_currentPrizes->numGems, 0) : 0;
  if (gems < 1) return;
  _views.mainView.ShowGems(_currentPrizes->currentlyOwnedGems, _currentPrizes->currentlyOwnedGems + gems);
}

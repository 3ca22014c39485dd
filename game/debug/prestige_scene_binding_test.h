// Test bench for the level-up: shows any level, without a menu and without reaching it.
#pragma once

#include <optional>
#include <string>

#include "game/garage/prestige/prestige_level_up_system.h"
#include "game/ui_framework/context.h"
#include "game/ui_framework/context_values.h"

class PrestigeSceneBindingTest : public UIBinding {
 public:
  static void Describe(Description& d);
  const ContextMembers& Members() const override;

  PrestigeLevelUpSceneContext& PrestigeLevelUp() const { return _prestigeSystem.SceneContext(); }
  PrestigeLevelUpUIContext& PrestigeLevelUpUI() const { return _prestigeSystem.UIContext(); }

  ContextSetter<std::string> Level;  // as typed; counts from 0
  void OnLevelEdited(std::string level);
  Pushed<float> DeployOpacity;  // faded if there is no such level
  void OnPreviousPressed() { GoBy(-1); }
  void OnNextPressed() { GoBy(1); }
  void OnDeployPressed() { GoBy(0); }

  void OnStart() override;
  void OnDestroy() override { _prestigeSystem.Shutdown(); }

 private:
  std::optional<int> Number() const;  // empty if there is no such level
  void GoBy(int levels);

  Ref<PrestigeAnimationBinding> _animationBindings;
  Ref<VehicleLibrary> _vehicleLibrary;
  std::string _level;
  PrestigeLevelUpSystem _prestigeSystem{nullptr};
};

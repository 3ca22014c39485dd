#include "game/debug/prestige_scene_binding_test.h"

#include <charconv>

#include "engine/object/describe.h"
#include "game/garage/prestige/prestige_animation_binding.h"
#include "game/garage/prestige/prestige_level_up_scene.h"
#include "game/garage/prestige/prestige_level_up_ui.h"
#include "game/library/prestige_map.h"
#include "game/library/vehicle_library.h"
#include "game/ui_framework/context_members.h"

REGISTER_TYPE(PrestigeSceneBindingTest)
BINDABLE(PrestigeSceneBindingTest, UIBinding, PrestigeLevelUp, PrestigeLevelUpUI, Level, OnLevelEdited, DeployOpacity,
         OnPreviousPressed, OnNextPressed, OnDeployPressed)

void PrestigeSceneBindingTest::Describe(Description& d) {
  FIELDS(d, PrestigeSceneBindingTest, _animationBindings, _vehicleLibrary, _level);
}

void PrestigeSceneBindingTest::OnStart() {
  _prestigeSystem.Initialise(_animationBindings, _vehicleLibrary);
  OnLevelEdited(_level);
}

void PrestigeSceneBindingTest::OnLevelEdited(std::string level) {
  _level = std::move(level);
  Level = _level;
  DeployOpacity = Number() ? 1.0f : 0.35f;
}

std::optional<int> PrestigeSceneBindingTest::Number() const {
  int number = -1;
  const char* end = _level.data() + _level.size();
  const auto [rest, error] = std::from_chars(_level.data(), end, number);
  const bool isLevel = error == std::errc() && rest == end && number >= 0 &&
                       number < static_cast<int>(PrestigeMap::PrestigeLevels().size());
  return isLevel ? std::optional(number) : std::nullopt;
}

void PrestigeSceneBindingTest::GoBy(int levels) {
  const std::optional<int> number = Number();
  if (!number) return;
  const int count = static_cast<int>(PrestigeMap::PrestigeLevels().size());
  const int next = (*number + levels + count) % count;
  OnLevelEdited(std::to_string(next));
  _prestigeSystem.Show(next, 0);
}

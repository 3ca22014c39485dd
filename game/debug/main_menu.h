// The developers' start screen, before the boot scene: chooses the first arena, a power-up to try, and developer
// options. Not the home page, which is UIMainMenu.
#pragma once

#include <string>
#include <string_view>

#include "game/ui_framework/context.h"
#include "game/ui_framework/context_values.h"

class DropDown;
class VehicleLibrary;

class MainMenu : public UIBinding {
 public:
  static void Describe(Description& d);
  const ContextMembers& Members() const override;

  Pushed<std::string> TextVersion;
  Pushed<bool> ToggleAutoPlay, ToggleRandomLevels, VisibleMenu;

  void DropDownLevelChanged(int value, std::string sceneName);
  void DropDownPowerupChanged(int value, std::string powerupName);
  void ToggleAutoPlayChanged(bool on);
  void ToggleRandomLevelsChanged(bool on);
  void ToggleDebugStats(bool on);
  void OnPressedStart();
  void OnPressedUnlockAll();
  void OnPressClearProfile();

  void OnStart() override;
  void OnPause(bool paused) override;
  void OnQuit() override;

 private:
  std::string BuildDescription() const;
  Routine StartGame();

  Ref<VehicleLibrary> _vehicleLibrary;
  Ref<DropDown> _dropDownLevel, _dropDownPowerup;
};

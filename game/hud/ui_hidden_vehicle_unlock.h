// Announces that the player has found the hidden vehicle of the arena.
#pragma once

#include <functional>
#include <string>

#include "game/menu/ui_abstract_context.h"

class UIHiddenVehicleUnlock : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;

  // Calls onFinished when the player closes it.
  void RunHiddenVehicleUnlock(std::function<void()> onFinished, const std::string& unlockCarVehicleName);
  void OnPlayPressed();
  void OnBackPressed();
  Pushed<bool> VisibleController, VisibleCarName;
  Pushed<std::string> VehicleName;

 protected:
  Callback<> BackAction() override { return {this, &UIHiddenVehicleUnlock::OnBackPressed}; }

 private:
  std::string _unlockCarVehicleName;
  std::function<void()> _onFinished;
};

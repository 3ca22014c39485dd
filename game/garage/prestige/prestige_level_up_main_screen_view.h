// The menu behind the level-up: it keeps still meanwhile, and afterwards is as it was.
#pragma once

#include <string>

#include "engine/object/ref.h"

class UIMainScrollView;

class PrestigeLevelUpMainScreenView {
 public:
  // Without a menu, as on the developers' bench, each operation only says so in the log.
  explicit PrestigeLevelUpMainScreenView(UIMainScrollView* context) : _context(context) {}

  void OnShowPrestigeLevelUp();
  void OnReturnToMainMenu();
  void ShowGems(int previousNumGems, int newNumGems);
  void OnSelectVehicle(const std::string& vehicleName);
  void OnSelectGacha();
  void OnSelectHome();

 private:
  bool HasContext() const;
  UIMainScrollView* _context;
};

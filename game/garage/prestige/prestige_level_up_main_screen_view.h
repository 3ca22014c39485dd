// The menu behind the level-up: locked meanwhile, restored afterwards.
#pragma once

#include <string>

#include "engine/object/ref.h"

class UIMainScrollView;

class PrestigeLevelUpMainScreenView {
 public:
  // `context` may be null, as on the developers' bench. Then each function only writes to the log.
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

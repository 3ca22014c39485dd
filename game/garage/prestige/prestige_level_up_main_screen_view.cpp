#include "game/garage/prestige/prestige_level_up_main_screen_view.h"

#include "engine/object/app.h"
#include "game/garage/ui_vehicle_select.h"
#include "game/menu/ui_main_scroll_view.h"

bool PrestigeLevelUpMainScreenView::HasContext() const {
  if (!_context) App::Current().log.Warning("Null context");
  return _context;
}

void PrestigeLevelUpMainScreenView::OnShowPrestigeLevelUp() {
  if (!HasContext()) return;
  _context->SyncGems();  // gems of the previous level may still be flying
  _context->VisibleInteractionLock = true;
  _context->VisibleScrollContent = false;
  _context->VisibleSideBar = false;
  _context->VehicleSelect->PreviewVisible = false;
  _context->VehicleSelect->VisibleLifeBar = false;
}

// Depends on the current page, since the player can change pages during a level-up.
void PrestigeLevelUpMainScreenView::OnReturnToMainMenu() {
  if (!HasContext()) return;
  const bool isOfReveal = _context->currentScreen == MenuPage::Garage;
  _context->VisibleInteractionLock = false;
  _context->VisibleScrollContent = true;
  _context->VisibleSideBar = !isOfReveal;  // the reveal of a vehicle has its own buttons
  _context->VehicleSelect->PreviewVisible = isOfReveal;
  _context->VehicleSelect->ShowLifeAgain();
  _context->VehicleSelect->VisibleNavigation = isOfReveal;
}

void PrestigeLevelUpMainScreenView::ShowGems(int previousNumGems, int newNumGems) {
  if (HasContext()) _context->UpdateNumGems(previousNumGems, newNumGems);
}

void PrestigeLevelUpMainScreenView::OnSelectVehicle(const std::string& vehicleName) {
  if (HasContext()) _context->VehicleSelect->SelectVehicle(vehicleName);
}

void PrestigeLevelUpMainScreenView::OnSelectGacha() {
  if (HasContext()) _context->VehicleSelect->OnGoGachaPressed();
}

void PrestigeLevelUpMainScreenView::OnSelectHome() {
  if (HasContext() && _context->currentScreen != MenuPage::Home) _context->VehicleSelect->OnHomePressed();
}

#include "game/match/listed_templates.h"

#include <algorithm>

#include "engine/network/network_templates.h"
#include "game/library/vehicle_library.h"
#include "game/match/coin_drop_manager.h"
#include "game/powerups/weapons/projectile_library.h"

namespace {

bool IsVehicle(const Template& original) {
  const auto library = VehicleLibrary::Instance();
  return library && std::ranges::any_of(library->Definitions(),
                                        [&](auto& vehicle) { return vehicle.vehicleTemplate == &original; });
}

bool IsWeapon(const Template& original) {
  const auto library = ProjectileLibrary::Instance();
  return library && std::ranges::any_of(library->ProjectileDefinitions(),
                                        [&](auto& weapon) { return weapon.projectile == &original; });
}

bool IsCrown(const Template& original) {
  return original.Name() == CoinDropManager::CROWN_TEMPLATE || original.Name() == CoinDropManager::CROWN_LARGE_TEMPLATE;
}

}  // namespace

void AllowOnlyListedTemplates(App& app) {
  // The master checks who may place a weapon or drop crowns, so other members cannot create them for themselves.
  app.Part<NetworkTemplates>().othersMayAsk = [](const Template& original, bool forRoom) {
    return IsVehicle(original) || (forRoom && (IsWeapon(original) || IsCrown(original)));
  };
}

#include "game/garage/skin_utils.h"

#include <algorithm>

#include "game/core/string_extensions.h"
#include "game/garage/vehicle_display.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_list.h"

using Skin = SkinLibrary::Skin;

bool SkinUtils::ApplySkin(PlayerPersistentState* state, const Skin* skin, const VehicleLibrary::Definition* vehicle,
                          const std::function<void(Ref<Texture>)>& show) {
  if (!state || !skin || !vehicle || !show) return false;
  OwnedVehicle* owned = state->GetOwnedVehicle(*vehicle);
  if (!owned) return false;
  owned->skin = static_cast<uint8_t>(skin->ID());
  show(skin->SkinTexture());
  return true;
}

void SkinUtils::Wear(VehicleDisplay& display, const Skin& skin) {
  if (skin.CustomMaterial()) {
    display.Skin = SkinLibrary::GetDefaultSkin().SkinTexture();
    display.CustomMaterial = skin.CustomMaterial();
  } else {
    display.ResetMaterial();
    display.Skin = skin.SkinTexture();
  }
}

void SkinUtils::SetSkins(const Skin& skin, ContextList<VehicleDisplay>& displays,
                         std::span<const std::string> exceptions) {
  for (int i = 0; i < displays.Count(); ++i) {
    if (!MatchesAny(displays[i].ModelName.Last(), exceptions)) Wear(displays[i], skin);
  }
}

bool SkinUtils::MatchesAny(const std::string& value, std::span<const std::string> others) {
  return std::any_of(others.begin(), others.end(), [&](const std::string& other) { return FastCompare(value, other); });
}

void SkinUtils::ResetSkins(PlayerPersistentState& state, ContextList<VehicleDisplay>& displays) {
  for (int i = 0; i < displays.Count(); ++i) {
    const OwnedVehicle* owned = state.GetOwnedVehicle(displays[i].ModelName.Last());
    Wear(displays[i], owned ? SkinLibrary::FindByID(owned->skin) : SkinLibrary::GetDefaultSkin());
  }
}

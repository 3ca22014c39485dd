#include "game/core/skin_library.h"

#include "engine/object/describe.h"
#include "game/core/string_extensions.h"
#include "game/core/utils.h"
#include "game/garage/vehicle_display.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_list.h"

REGISTER_TYPE(SkinLibrary)

using Skin = SkinLibrary::Skin;

const EnumMembers& MembersOf(SkinLibrary::Classification) {
  static const EnumMembers members{{"Standard", 0}, {"Premium", 1}, {"Elite", 2}, {"Special", 3}, {"None", 4}};
  return members;
}

void SkinLibrary::Describe(Description& d) {
  d.Field("_skins", &SkinLibrary::_skins)
      .Field("_oilSpillSkin", &SkinLibrary::_oilSpillSkin)
      .Field("_defaultMaterial", &SkinLibrary::_defaultMaterial);
}

void Skin::Describe(Description& d) {
  d.Field("_availableInChina", &Skin::_availableInChina)
      .Field("_skinTexture", &Skin::_skinTexture)
      .Field("_customMaterial", &Skin::_customMaterial)
      .Field("_id", &Skin::_id)
      .Field("_class", &Skin::_class)
      .Field("_coinCost", &Skin::_coinCost)
      .Field("_gemCost", &Skin::_gemCost)
      .Field("_useGems", &Skin::_useGems)
      .Field("_prestigeSkin", &Skin::_prestigeSkin);
}

std::vector<const Skin*> SkinLibrary::FilterByClass(Classification c) {
  std::vector<const Skin*> found;
  for (const Skin& skin : Instance()->_skins) {
    if (skin.Class() == c && !skin.PrestigeSkin()) found.push_back(&skin);
  }
  return found;
}

const Skin& SkinLibrary::GetRandomSkinByClass(Classification c) {
  auto skins = FilterByClass(c);
  return skins.empty() ? GetDefaultSkin() : *Utils::RandomElement(skins);
}

const Skin& SkinLibrary::GetRandomSkin() { return Utils::RandomElement(Instance()->_skins); }

std::vector<SkinLibrary::Classification> SkinLibrary::ClassificationEnums() { return AllOf<Classification>(); }

const Skin& SkinLibrary::FindSkinById(int id) const {
  for (const Skin& skin : _skins) {
    if (skin.ID() == id) return skin;
  }
  return _skins.at(0);
}

void SkinLibrary::Copy() {
  for (size_t i = 0; i < _skins.size(); ++i) _skins[i].SetID(static_cast<int>(i));
}

bool SkinUtils::ApplySkin(PlayerPersistentState* state, const Skin* skin, const VehicleLibrary::Definition* vehicle,
                          const std::function<void(Ref<Texture>)>& show) {
  if (!state || !skin || !vehicle || !show) return false;
  OwnedVehicle* owned = state->GetOwnedVehicle(*vehicle);
  if (!owned) return false;
  owned->skin = static_cast<uint8_t>(skin->ID());
  show(skin->SkinTexture());
  return true;
}

namespace {

void Wear(VehicleDisplay& display, const Skin& skin) {
  if (skin.CustomMaterial()) {
    display.SetCustomMaterial(skin.CustomMaterial());
  } else {
    display.ResetMaterial();
    display.SetSkin(skin.SkinTexture());
  }
}

}  // namespace

void SkinUtils::SetSkins(const Skin& skin, ContextList<VehicleDisplay>& displays,
                         std::span<const std::string> exceptions) {
  for (int i = 0; i < displays.Count(); ++i) {
    if (MatchesAny(displays[i].ModelName(), exceptions)) continue;
    if (skin.CustomMaterial()) displays[i].SetSkin(SkinLibrary::GetDefaultSkin().SkinTexture());
    Wear(displays[i], skin);
  }
}

bool SkinUtils::MatchesAny(const std::string& value, std::span<const std::string> others) {
  return std::any_of(others.begin(), others.end(), [&](const std::string& other) { return FastCompare(value, other); });
}

void SkinUtils::ResetSkins(PlayerPersistentState& state, ContextList<VehicleDisplay>& displays) {
  for (int i = 0; i < displays.Count(); ++i) {
    const OwnedVehicle* owned = state.GetOwnedVehicle(displays[i].ModelName());
    Wear(displays[i], owned ? SkinLibrary::FindByID(owned->skin) : SkinLibrary::GetDefaultSkin());
  }
}

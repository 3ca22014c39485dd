#include "game/profile/player_persistent_state.h"

#include "engine/device/preferences.h"
#include "engine/object/app.h"
#include "engine/object/record_text.h"
#include "game/core/string_extensions.h"

namespace {

constexpr const char* StateKey = "PLAYER_STATE";
constexpr const char* VersionKey = "PLAYER_STATE_VERSION";
constexpr int Version = 83;

PerApp<std::unique_ptr<PlayerPersistentState>> loadedInstance;

}  // namespace

void OwnedVehicle::Describe(Description& d) {
  d.Field("name", &OwnedVehicle::name)
      .Field("numberCollected", &OwnedVehicle::numberCollected)
      .Field("skin", &OwnedVehicle::skin);
}

void PlayerPersistentState::Describe(Description& d) {
  using S = PlayerPersistentState;
  d.Field("autoConnectToGameService", &S::autoConnectToGameService)
      .Field("completeTutorial", &S::completeTutorial)
      .Field("ownedVehicles", &S::ownedVehicles);
}

PlayerPersistentState& PlayerPersistentState::Load() {
  if (*loadedInstance) return **loadedInstance;
  *loadedInstance = std::make_unique<PlayerPersistentState>();
  App& app = App::Current();
  const Preferences& preferences = app.Part<Preferences>();
  const std::string text = preferences.Has(VersionKey) ? preferences.GetText(StateKey) : "";
  if (!text.empty() && !FromText(text, **loadedInstance)) {
    app.log.Warning("The saved player state cannot be read; a new one begins");
  }
  return **loadedInstance;
}

void PlayerPersistentState::Save() {
  if (!*loadedInstance) return App::Current().log.Warning("Not saving. File not loaded");
  Preferences& preferences = App::Current().Part<Preferences>();
  preferences.SetText(StateKey, ToText(**loadedInstance));
  preferences.SetInt(VersionKey, Version);
  preferences.Flush();
}

OwnedVehicle* PlayerPersistentState::GetOwnedVehicle(std::string_view name) {
  for (OwnedVehicle& owned : ownedVehicles) {
    if (FastCompare(owned.name, name)) return &owned;
  }
  return nullptr;
}

// The player's saved state: one shared object, loaded at first use and kept; written only by Save. What a saved text
// lacks reads as the values given here, so a text of an older game stays good.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/ref.h"
#include "game/vehicles/vehicle_library.h"

class Description;

struct OwnedVehicle {
  static void Describe(Description& d);
  std::string name;
  int numberCollected = 1;
  uint8_t skin = 0;
};

class PlayerPersistentState : public Referable {
 public:
  static void Describe(Description& d);

  static PlayerPersistentState& Load();
  static void Save();  // nothing when no state was loaded

  OwnedVehicle* GetOwnedVehicle(std::string_view name);  // by name, ignoring case; none when it is not owned
  OwnedVehicle* GetOwnedVehicle(const VehicleLibrary::Definition& definition) {
    return GetOwnedVehicle(definition.name);
  }

  bool autoConnectToGameService = true;
  bool completeTutorial = false;
  std::vector<OwnedVehicle> ownedVehicles{{.name = "chuck"}};
};

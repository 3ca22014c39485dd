// A row of vehicles, each with a card that shows its level and the required level.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/object/event.h"
#include "game/garage/vehicle_display.h"

class VehicleLevelInfo : public UIContext {
 public:
  const ContextMembers& Members() const override;

  Pushed<bool> Visible, NameVisible;
  Pushed<std::string> TextName, TextRarity;
  void SetLevel(int current, int required) { TextLevel = std::vector{current, required}; }
  int CurrentLevel() const { return TextLevel.Last()[0]; }
  int RequiredLevel() const { return TextLevel.Last()[1]; }

  void OnInfoPressed() { OnPressed(); }
  Event<> OnPressed;

 private:
  Pushed<std::vector<int>> TextLevel{{0, 0}};
};

class VehicleDisplayCollection : public Referable {
 public:
  explicit VehicleDisplayCollection(int size);

  VehicleDisplay* GetVehicle(int index) const;  // null, with a warning, if out of range
  VehicleLevelInfo* GetUIElement(int index) const;
  void SetExtraInfoVisible(bool visible);
  Event<> OnVehicleIconPressed;

 private:
  struct Entry {
    VehicleDisplay vehicle;
    VehicleLevelInfo info;
  };
  Entry* At(int index) const;
  std::vector<std::unique_ptr<Entry>> _entries;
};

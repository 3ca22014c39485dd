#include "game/garage/vehicle_display_collection.h"

#include "engine/object/app.h"
#include "game/ui_framework/context_members.h"

BINDABLE(VehicleLevelInfo, UIContext, Visible, NameVisible, TextName, TextRarity, TextLevel, OnInfoPressed)

VehicleDisplayCollection::VehicleDisplayCollection(int size) {
  for (int i = 0; i < size; ++i) {
    _entries.push_back(std::make_unique<Entry>());
    _entries.back()->info.OnPressed.Add(this, [this] { OnVehicleIconPressed(); });
  }
}

VehicleDisplayCollection::Entry* VehicleDisplayCollection::At(int index) const {
  if (index >= 0 && index < static_cast<int>(_entries.size())) return _entries[index].get();
  App::Current().log.Warning("Invalid index " + std::to_string(index));
  return nullptr;
}

VehicleDisplay* VehicleDisplayCollection::GetVehicle(int index) const {
  Entry* entry = At(index);
  return entry ? &entry->vehicle : nullptr;
}

VehicleLevelInfo* VehicleDisplayCollection::GetUIElement(int index) const {
  Entry* entry = At(index);
  return entry ? &entry->info : nullptr;
}

void VehicleDisplayCollection::SetExtraInfoVisible(bool visible) {
  for (const auto& entry : _entries) entry->info.NameVisible = visible;
}

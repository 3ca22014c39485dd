// The machine that an App runs on, beside its screen and its input. A part of App.
#pragma once

#include <optional>
#include <string>

#include "engine/object/enum.h"
#include "engine/object/event.h"

class App;

enum class DeviceLanguage {
  Catalan,
  Spanish,
  Chinese,
  ChineseSimplified,
  ChineseTraditional,
  French,
  German,
  Indonesian,
  Italian,
  Japanese,
  Korean,
  Portuguese,
  Russian,
  Thai,
  Turkish,
  English,
  Other
};
const EnumMembers& MembersOf(DeviceLanguage);

enum class Reachability { None, CarrierData, LocalNetwork };

class Device {
 public:
  explicit Device(App& app) : _app(app) {}

  // That of the person who uses the machine; read once.
  DeviceLanguage Language();
  void SetLanguage(DeviceLanguage language) { _language = language; }

  // A text that stays the same from run to run. Two copies on one machine can be given different ones.
  std::string Id();
  void SetId(const std::string& id);

  // Cheap enough to ask often. No machine of ours tells carrier data: it is known only when set by hand.
  Reachability GetReachability() const;
  void SetReachability(std::optional<Reachability> fixed) { _reachability = fixed; }

  // An address that is meant for the game was opened on the device.
  Event<std::string> onAddressOpened;

 private:
  App& _app;
  std::optional<DeviceLanguage> _language;
  std::optional<Reachability> _reachability;
};

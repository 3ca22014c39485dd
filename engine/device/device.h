// The machine that an App runs on, beside its screen and its input. A part of App.
#pragma once

#include <functional>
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

// 0: the machine does not tell.
struct DeviceFigures {
  int systemMemory = 0;    // MB
  int graphicsMemory = 0;  // MB
  int shaderLevel = 0;     // 3: all that the game's shaders need
  int largestTexture = 0;  // pixels on a side
  int processors = 0, megahertz = 0;
};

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
  bool HasNetwork() const { return GetReachability() != Reachability::None; }

  const DeviceFigures& Figures();  // read once
  void SetFigures(const DeviceFigures& figures) { _figures = figures; }

  // Offers a file, with a text, to whoever the player wants to give it to; answers in a later frame whether he did.
  // Machines without a way to do so tell in the log where the file lies, and count as if he had.
  void Share(const std::string& text, const std::string& file, Callback<bool> onDone);
  void SetSharing(std::function<bool(const std::string& text, const std::string& file)> share) {
    _share = std::move(share);
  }

  // In the player's browser. Only pages: anything else that an address may start is refused.
  void OpenAddress(const std::string& address);
  // Begins a letter in the player's own mail program.
  void WriteMail(const std::string& to, const std::string& subject, const std::string& body);

  std::string OperatingSystem() const;
  std::string Model() const;

 private:
  App& _app;
  std::optional<DeviceLanguage> _language;
  std::optional<Reachability> _reachability;
  std::optional<DeviceFigures> _figures;
  std::function<bool(const std::string&, const std::string&)> _share;
};

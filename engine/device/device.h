// The device that an App runs on: its language, id, network and hardware; sharing, web pages and mail. A part of App.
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

// 0 if unknown.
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

  // The user's preferred language. Read once.
  DeviceLanguage Language();
  void SetLanguage(DeviceLanguage language) { _language = language; }

  // Random id of this installation, which is the same in each run. SetId can tell two copies on one device apart.
  std::string Id();
  void SetId(const std::string& id);

  // Cheap enough to call often. CarrierData is never detected, only set.
  Reachability GetReachability() const;
  void SetReachability(std::optional<Reachability> fixed) { _reachability = fixed; }
  bool HasNetwork() const { return GetReachability() != Reachability::None; }

  const DeviceFigures& Figures();  // read once
  void SetFigures(const DeviceFigures& figures) { _figures = figures; }

  // Lets the player share a file with a text. The callback comes in a later frame and tells whether the player did.
  // Devices without a share function log the file's path and report success.
  void Share(const std::string& text, const std::string& file, Callback<bool> onDone);
  void SetSharing(std::function<bool(const std::string& text, const std::string& file)> share) {
    _share = std::move(share);
  }

  // Opens a web page in the player's browser. Ignores addresses other than http and https.
  void OpenAddress(const std::string& address);
  // Opens a draft in the player's mail program.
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

// Chooses the implementations of the outside services, and holds their settings for a deployment: the library
// "Libraries/service-settings".
//
// To add an implementation, list its class in the service's OfDevice. Content then chooses it by name, in "use".
#pragma once

#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

#include "engine/object/setting.h"
#include "game/core/script_library.h"

class Description;

class ServiceSettings : public ScriptLibrary<ServiceSettings> {
 public:
  static constexpr const char* LibraryName = "Libraries/service-settings";
  static void Describe(Description& d);
  static bool Uses(const std::type_info& implementation);

  Setting<std::vector<std::string>> Use{"use"};               // names of classes that replace the default ones
  Setting<std::string> RemoteConfigHost{"remoteConfigHost"};  // "https://example.org"; empty: nothing is fetched
  Setting<std::string> AppLinkURL{"appLinkURL"};              // of the game, for invitations; empty: no invitations
};

// Creates the first of `Others` that the settings name, or else the usual one.
template <class Service, class Usual, class... Others>
std::unique_ptr<Service> ChooseService() {
  std::unique_ptr<Service> chosen;
  ((!chosen && ServiceSettings::Uses(typeid(Others)) ? void(chosen = std::make_unique<Others>()) : void()), ...);
  return chosen ? std::move(chosen) : std::make_unique<Usual>();
}

// Which classes stand behind the outside services, and what a deployment must know of them: the library
// "Libraries/service-settings".
//
// A new implementation is a class that an OfDevice names; content puts it in place with one word.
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

  Setting<std::vector<std::string>> Use{"use"};               // classes that take the place of the usual ones
  Setting<std::string> RemoteConfigHost{"remoteConfigHost"};  // "https://example.org"; empty: nothing is fetched
  Setting<std::string> AppLinkURL{"appLinkURL"};              // of the game, for invitations; empty: there are none
};

// The first one that the settings name, else the usual one.
template <class Service, class Usual, class... Others>
std::unique_ptr<Service> ChooseService() {
  std::unique_ptr<Service> chosen;
  ((!chosen && ServiceSettings::Uses(typeid(Others)) ? void(chosen = std::make_unique<Others>()) : void()), ...);
  return chosen ? std::move(chosen) : std::make_unique<Usual>();
}

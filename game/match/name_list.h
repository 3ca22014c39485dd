// Names for bots, as players with the device's language might have. Each is used once, in random order, before any is
// repeated.
#pragma once

#include <string>
#include <vector>

#include "engine/device/device.h"
#include "engine/object/asset.h"

class Description;

class LocalisedNameList : public Asset {
 public:
  static void Describe(Description& d);
  const std::vector<std::string>& Names() const { return _names; }

 private:
  std::vector<std::string> _names;
};

class NameList {
 public:
  void Initialise();                                  // for the device's language
  void SetLanguage(const std::string& languageCode);  // English where a language has no list
  std::string GetNextRandomName();
  std::string GetName(int number);  // the same for the same number

 private:
  static std::string CodeOf(DeviceLanguage language);
  Ref<LocalisedNameList> _localisedNameList;
  std::vector<std::string> _nameList;  // not used yet
  std::string _currentLanguageCode;
};

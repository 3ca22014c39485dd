#include "game/match/name_list.h"

#include <stdexcept>

#include "engine/content/assets.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"

namespace {
const std::string Prefix = "Libraries/names.", DefaultLanguageCode = "en-US";
}

void LocalisedNameList::Describe(Description& d) { FIELDS(d, LocalisedNameList, _names); }
REGISTER_TYPE(LocalisedNameList)

std::string NameList::CodeOf(DeviceLanguage language) {
  using L = DeviceLanguage;
  static constexpr std::pair<DeviceLanguage, const char*> codes[] = {{L::Catalan, "es"},
                                                                     {L::Spanish, "es"},
                                                                     {L::Chinese, "zh-CN"},
                                                                     {L::ChineseSimplified, "zh-CN"},
                                                                     {L::ChineseTraditional, "zh-TW"},
                                                                     {L::French, "fr-FR"},
                                                                     {L::German, "de-DE"},
                                                                     {L::Indonesian, "id"},
                                                                     {L::Italian, "it"},
                                                                     {L::Japanese, "ja"},
                                                                     {L::Korean, "ko"},
                                                                     {L::Portuguese, "pt-BR"},
                                                                     {L::Russian, "ru"},
                                                                     {L::Thai, "th"},
                                                                     {L::Turkish, "tr"}};
  for (auto& [known, code] : codes) {
    if (known == language) return code;
  }
  return DefaultLanguageCode;
}

void NameList::Initialise() { SetLanguage(CodeOf(App::Current().Part<Device>().Language())); }

void NameList::SetLanguage(const std::string& languageCode) {
  if (std::exchange(_currentLanguageCode, languageCode) == languageCode) return;
  Assets& assets = App::Current().Part<Assets>();
  _nameList.clear();
  _localisedNameList = assets.Load<LocalisedNameList>(Prefix + languageCode);
  if (!_localisedNameList) _localisedNameList = assets.Load<LocalisedNameList>(Prefix + DefaultLanguageCode);
}

std::string NameList::GetNextRandomName() {
  if (!_localisedNameList) Initialise();
  Random& random = App::Current().random;
  if (_nameList.empty() && _localisedNameList) {
    _nameList = _localisedNameList->Names();
    random.Shuffle(_nameList);
  }
  if (_nameList.empty()) return "bot " + std::to_string(random.Range(100, 1000));  // there are no names at all
  std::string name = std::move(_nameList.back());
  _nameList.pop_back();
  return name;
}

std::string NameList::GetName(int number) {
  if (!_localisedNameList) Initialise();
  if (!_localisedNameList || _localisedNameList->Names().empty()) return "bot " + std::to_string(number);
  return _localisedNameList->Names()[number % _localisedNameList->Names().size()];
}

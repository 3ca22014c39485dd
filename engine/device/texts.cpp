#include "engine/device/texts.h"

#include <algorithm>

#include "engine/content/assets.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"

REGISTER_TYPE(LanguageTexts)
REGISTER_TYPE(LanguageList)

namespace {
constexpr const char* LanguageKey = "LANGUAGE";
}

bool FieldKind<TextTable>::Read(const Value& value, TextTable& field, FieldReader& reader) {
  const Table* table = value.Peek<Table>();
  if (!table) return false;
  for (const Table::Entry& entry : *table) {
    FieldReader::Within within(reader, entry.key.text);
    if (const std::string* text = entry.value.Peek<std::string>()) {
      field.entries[entry.key.text] = *text;  // overrides that of the base language
    } else {
      reader.Error("is no text");
    }
  }
  return true;
}

Value FieldKind<TextTable>::Write(const TextTable& field) {
  Table table;
  for (const auto& [key, text] : field.entries) table.Set(key, text);
  return table;
}

void LanguageTexts::Describe(Description& d) {
  FIELDS(d, LanguageTexts, language, languageCode, decimalPoint, deviceLanguages, texts);
}

void LanguageList::Describe(Description& d) { FIELDS(d, LanguageList, languages); }

Texts::Texts(App& app) : _app(app) {
  if (auto list = app.Part<Assets>().Load<LanguageList>("texts/languages")) _languages = list->languages;
  std::erase_if(_languages, [](auto& language) { return !language || language->texts.entries.empty(); });
  _current = Named(app.Part<Preferences>().GetText(LanguageKey));
  if (!_current) _current = ForDevice();
}

Ref<LanguageTexts> Texts::Named(std::string_view name) const {
  for (auto& language : _languages) {
    if (language->language == name) return language;
  }
  return nullptr;
}

Ref<LanguageTexts> Texts::ForDevice() const {
  const std::string device = NameOf(_app.Part<Device>().Language());
  for (auto& language : _languages) {
    const auto& fitting = language->deviceLanguages;
    if (std::find(fitting.begin(), fitting.end(), device) != fitting.end()) return language;
  }
  return _languages.empty() ? nullptr : _languages.front();
}

std::vector<std::string> Texts::Languages() const {
  std::vector<std::string> names;
  for (auto& language : _languages) names.push_back(language->language);
  return names;
}

std::string Texts::OwnName(std::string_view name) const {
  const auto language = Named(name);
  if (!language) return std::string(name);
  const auto own = language->texts.entries.find("language_name");
  return own == language->texts.entries.end() ? std::string(name) : own->second;
}

bool Texts::SetCurrentLanguage(std::string_view name) {
  auto language = Named(name);
  if (!language) return false;
  if (language == _current) return true;
  _current = language;
  _app.Part<Preferences>().SetText(LanguageKey, _current->language);
  _app.Part<Preferences>().Flush();
  onLanguageChanged();
  return true;
}

bool Texts::Find(const std::string& key, std::string& text) const {
  if (!_current) return false;
  for (const LanguageTexts* language : {_current.Get(), _languages.front().Get()}) {
    auto found = language->texts.entries.find(key);
    if (found == language->texts.entries.end()) continue;
    text = found->second;
    return true;
  }
  return false;
}

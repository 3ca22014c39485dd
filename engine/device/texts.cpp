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
      if (!field.entries.emplace(entry.key.text, *text).second) reader.Error("stands there twice");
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
  d.Field("language", &LanguageTexts::language)
      .Field("languageCode", &LanguageTexts::languageCode)
      .Field("deviceLanguages", &LanguageTexts::deviceLanguages)
      .Field("texts", &LanguageTexts::texts);
}

void LanguageList::Describe(Description& d) { d.Field("languages", &LanguageList::languages); }

Texts::Texts(App& app) : _app(app), _list(app.Part<Assets>().Load<LanguageList>("texts/languages")) {
  if (!_list || _list->languages.empty()) return;
  _current = app.Part<Preferences>().GetText(LanguageKey);
  if (Language(_current)) return;
  _current = _list->languages.front()->language;
  const std::string device = NameOf(app.Part<Device>().Language());
  for (auto& one : _list->languages) {
    auto& fitting = one->deviceLanguages;
    const bool fits = std::find(fitting.begin(), fitting.end(), device) != fitting.end();
    if (fits && Language(one->language)) _current = one->language;
  }
}

const LanguageTexts* Texts::Language(std::string_view name) const {
  if (!_list) return nullptr;
  for (auto& one : _list->languages) {
    if (one && one->language == name && !one->texts.entries.empty()) return one.Get();
  }
  return nullptr;
}

std::vector<std::string> Texts::Languages() const {
  std::vector<std::string> names;
  if (!_list) return names;
  for (auto& one : _list->languages) {
    if (Language(one->language)) names.push_back(one->language);
  }
  return names;
}

bool Texts::SetCurrentLanguage(std::string_view name) {
  if (!Language(name)) return false;
  if (name == _current) return true;
  _current = name;
  _app.Part<Preferences>().SetText(LanguageKey, _current);
  onLanguageChanged();
  return true;
}

bool Texts::Find(std::string_view key, std::string& text) const {
  const LanguageTexts* current = Language(_current);
  if (!current) return false;
  for (const LanguageTexts* language : {current, static_cast<const LanguageTexts*>(_list->languages.front().Get())}) {
    auto found = language->texts.entries.find(std::string(key));
    if (found == language->texts.entries.end()) continue;
    text = found->second;
    return true;
  }
  return false;
}

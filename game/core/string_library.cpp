#include "game/core/string_library.h"

#include <algorithm>

#include "engine/device/texts.h"
#include "engine/object/app.h"

namespace {

PerApp<std::unique_ptr<IStringLibrary>> _library;

IStringLibrary& Library() {
  if (!*_library) StringLibrary::Init();
  return **_library;
}

}  // namespace

std::string LocalisationStringLibrary::CurrentLanguage() const {
  return App::Current().Part<Texts>().CurrentLanguage();
}

void LocalisationStringLibrary::SetCurrentLanguage(const std::string& language) {
  Log& log = App::Current().log;
  if (language.empty()) {
    log.Warning("Cannot set empty language");
  } else if (std::find(_languages.begin(), _languages.end(), language) == _languages.end()) {
    log.Warning("Language \"" + language + "\" not found");
  } else {
    App::Current().Part<Texts>().SetCurrentLanguage(language);
  }
}

void LocalisationStringLibrary::Init() {
  _languages = App::Current().Part<Texts>().Languages();
  App::Current().log.Info(CurrentLanguage());
}

bool LocalisationStringLibrary::TryGetString(const std::string& key, std::string& localisedValue) const {
  localisedValue.clear();
  return !key.empty() && App::Current().Part<Texts>().Find(key, localisedValue);
}

void StringLibrary::Init() {
  *_library = std::make_unique<LocalisationStringLibrary>();
  _library->Init();
}

std::string StringLibrary::GetString(const std::string& key) {
  std::string text;
  return Library().TryGetString(key, text) ? text : GetNotFoundText(key);
}

std::string StringLibrary::FormatArguments(const std::string& key, const std::vector<FormatArgument>& args) {
  std::string format;
  return Library().TryGetString(key, format) ? TryFormat(format, args) : GetNotFoundText(key);
}

std::string StringLibrary::TryFormat(const std::string& format, const std::vector<FormatArgument>& args) {
  try {
    return FormatText(format, args, App::Current().Part<Texts>().DecimalPoint());
  } catch (const FormatError& error) {
    App::Current().log.Exception("\"" + format + "\": " + error.what());
    return "";
  }
}

std::string StringLibrary::CurrentLanguage() { return Library().CurrentLanguage(); }
void StringLibrary::SetCurrentLanguage(const std::string& language) { Library().SetCurrentLanguage(language); }
std::vector<std::string> StringLibrary::AvailableLanguages() { return Library().AvailableLanguages(); }

// Looks up the texts that players read, by key, in the current language. Never fails: a missing key or a broken format
// gives the empty text.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/device/format.h"

// Source of the texts.
class IStringLibrary {
 public:
  virtual ~IStringLibrary() = default;
  virtual std::string CurrentLanguage() const = 0;
  virtual void SetCurrentLanguage(const std::string& language) = 0;
  virtual std::vector<std::string> AvailableLanguages() const = 0;
  virtual void Init() = 0;
  virtual bool TryGetString(const std::string& key, std::string& localisedValue) const = 0;
};

// Reads the texts from the content.
class LocalisationStringLibrary : public IStringLibrary {
 public:
  std::string CurrentLanguage() const override;
  // Refuses a name that is not exactly that of a language, with a warning.
  void SetCurrentLanguage(const std::string& language) override;
  std::vector<std::string> AvailableLanguages() const override { return _languages; }
  void Init() override;
  bool TryGetString(const std::string& key, std::string& localisedValue) const override;

 private:
  std::vector<std::string> _languages;
};

class StringLibrary {
 public:
  static void Init();  // optional: the other functions call it at their first use
  static std::string GetString(const std::string& key);
  template <class... A>
  static std::string FormatString(const std::string& key, const A&... args) {
    return FormatArguments(key, {FormatArgument(args)...});
  }
  // If the format is wrong, logs why and returns the empty text.
  static std::string TryFormat(const std::string& format, const std::vector<FormatArgument>& args);
  static std::string GetNotFoundText(const std::string&) { return ""; }

  static std::string CurrentLanguage();
  static void SetCurrentLanguage(const std::string& language);
  static std::vector<std::string> AvailableLanguages();

 private:
  static std::string FormatArguments(const std::string& key, const std::vector<FormatArgument>& args);
};

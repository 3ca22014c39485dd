// Localisation: texts by key, in the chosen language. A part of App.
//
// "texts/languages" lists the languages. Each of them is an asset, so new languages need no code.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/object/event.h"
#include "engine/object/field.h"

class App;
class Description;

// Written as {"key": "text", …}.
struct TextTable {
  std::unordered_map<std::string, std::string> entries;
};
template <>
struct FieldKind<TextTable> {
  static bool Read(const Value& value, TextTable& field, FieldReader& reader);
  static Value Write(const TextTable& field);
};

// One language with its texts.
class LanguageTexts : public Asset {
 public:
  static void Describe(Description& d);

  std::string language;                      // its name in English
  std::string languageCode;                  // such as "en-US"
  std::string decimalPoint = ".";            // between a number and its decimals
  std::vector<std::string> deviceLanguages;  // languages of devices (see DeviceLanguage) for which it is the default
  TextTable texts;
};

class LanguageList : public Asset {
 public:
  static void Describe(Description& d);
  std::vector<Ref<LanguageTexts>> languages;  // in display order
};

class Texts {
 public:
  explicit Texts(App& app);

  std::vector<std::string> Languages() const;        // those that have texts
  std::string OwnName(std::string_view name) const;  // as its speakers call it: "Deutsch"
  std::string CurrentLanguage() const { return _current ? _current->language : ""; }
  std::string DecimalPoint() const { return _current ? _current->decimalPoint : "."; }
  // Selects a language by its exact name, also for later runs. Returns false if there is no such language.
  bool SetCurrentLanguage(std::string_view name);

  // Falls back to the first language for missing texts. Returns false if both lack the key.
  bool Find(const std::string& key, std::string& text) const;

  Event<> onLanguageChanged;  // after the change

 private:
  Ref<LanguageTexts> Named(std::string_view name) const;
  Ref<LanguageTexts> ForDevice() const;

  App& _app;
  std::vector<Ref<LanguageTexts>> _languages;  // those that have texts
  Ref<LanguageTexts> _current;                 // null only if there are no languages
};

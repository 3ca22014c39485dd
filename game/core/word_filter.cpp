#include "game/core/word_filter.h"

#include <string_view>
#include <utility>

#include "engine/device/bad_words.h"
#include "engine/device/letters.h"
#include "engine/object/app.h"

namespace {

// Characters that are used in place of a letter.
constexpr std::pair<const char*, char> lookAlikes[] = {
    {"À", 'A'}, {"Á", 'A'}, {"Â", 'A'}, {"Ã", 'A'}, {"Ä", 'A'}, {"4", 'A'}, {"È", 'E'}, {"É", 'E'},
    {"Ê", 'E'}, {"Ë", 'E'}, {"3", 'E'}, {"Ì", 'I'}, {"Í", 'I'}, {"Î", 'I'}, {"Ï", 'I'}, {"1", 'I'},
    {"Ñ", 'N'}, {"Ò", 'O'}, {"Ó", 'O'}, {"Ô", 'O'}, {"Õ", 'O'}, {"Ö", 'O'}, {"0", 'O'}, {"$", 'S'},
    {"5", 'S'}, {"Ù", 'U'}, {"Ú", 'U'}, {"Û", 'U'}, {"Ü", 'U'}};

bool IsSeparator(char c) { return std::string_view(" \t\n\v\f\r.+-_=,`~!#^").find(c) != std::string_view::npos; }
bool IsLetter(char c) { return c >= 'A' && c <= 'Z'; }

// Tells whether letters are separated by one or two other characters: "B.A.D".
bool IsSpacedOut(const std::string& text) {
  char last = 0;  // last character that was not a separator
  int separators = 0;
  for (char c : text) {
    if (IsSeparator(c)) {
      ++separators;
      continue;
    }
    if (IsLetter(last) && IsLetter(c) && (separators == 1 || separators == 2)) return true;
    last = c;
    separators = 0;
  }
  return false;
}

std::string WithoutDisguise(const std::string& name) {
  std::string plain = UpperCase(name);
  for (auto& [sign, letter] : lookAlikes) {
    for (size_t at; (at = plain.find(sign)) != std::string::npos;) {
      plain.replace(at, std::string_view(sign).size(), 1, letter);
    }
  }
  if (IsSpacedOut(plain)) std::erase_if(plain, IsSeparator);
  return plain;
}

}  // namespace

bool WordFilter::IsUserNameContainsBadWords(const std::string& username) {
  App& app = App::Current();
  return !username.empty() && (BadWords::IsIn(username, app) || BadWords::IsIn(WithoutDisguise(username), app));
}

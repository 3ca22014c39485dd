#include "game/core/word_filter.h"

#include <regex>
#include <utility>

#include "engine/device/bad_words.h"
#include "engine/object/app.h"

namespace {

// Signs that stand for a letter.
constexpr std::pair<const char*, char> lookAlikes[] = {
    {"à", 'a'}, {"á", 'a'}, {"â", 'a'}, {"ã", 'a'}, {"ä", 'a'}, {"4", 'a'}, {"è", 'e'}, {"é", 'e'},
    {"ê", 'e'}, {"ë", 'e'}, {"3", 'e'}, {"ì", 'i'}, {"í", 'i'}, {"î", 'i'}, {"ï", 'i'}, {"1", 'i'},
    {"ñ", 'n'}, {"ò", 'o'}, {"ó", 'o'}, {"ô", 'o'}, {"õ", 'o'}, {"ö", 'o'}, {"0", 'o'}, {"$", 's'},
    {"5", 's'}, {"ù", 'u'}, {"ú", 'u'}, {"û", 'u'}, {"ü", 'u'}};

constexpr const char* spaceChars = R"([\s.+\-_+=,.`~!#^]{1,2})";

std::string LowerCase(std::string text) {
  for (size_t i = 0; i < text.size(); ++i) {
    const auto byte = static_cast<unsigned char>(text[i]);
    const bool isLatin = i > 0 && text[i - 1] == '\xC3' && byte <= 0x9E && byte != 0x97;
    if ((byte >= 'A' && byte <= 'Z') || isLatin) text[i] = static_cast<char>(byte + 32);
  }
  return text;
}

std::string WithoutDisguise(const std::string& name) {
  std::string plain = LowerCase(name);
  for (auto& [sign, letter] : lookAlikes) {
    for (size_t at; (at = plain.find(sign)) != std::string::npos;) {
      plain.replace(at, std::string_view(sign).size(), 1, letter);
    }
  }
  // Letters with single signs between them: "b.a.d".
  static const std::regex spaced(std::string("[a-z]") + spaceChars + "[a-z]"), spaces(spaceChars);
  return std::regex_search(plain, spaced) ? std::regex_replace(plain, spaces, "") : plain;
}

}  // namespace

bool WordFilter::IsUserNameContainsBadWords(const std::string& username) {
  App& app = App::Current();
  return !username.empty() && (BadWords::IsIn(username, app) || BadWords::IsIn(WithoutDisguise(username), app));
}

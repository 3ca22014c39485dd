#include "engine/device/bad_words.h"

#include <algorithm>

#include "engine/content/assets.h"
#include "engine/device/letters.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"

REGISTER_TYPE(BadWords)

void BadWords::Describe(Description& d) { FIELDS(d, BadWords, words, wholeWords); }

namespace {

bool IsLetter(char c) { return (c >= 'A' && c <= 'Z') || static_cast<unsigned char>(c) >= 0x80; }

bool Holds(const std::string& text, const std::string& word, bool whole) {
  for (size_t at = 0; !word.empty() && (at = text.find(word, at)) != std::string::npos; ++at) {
    const size_t end = at + word.size();
    const bool isWhole = (at == 0 || !IsLetter(text[at - 1])) && (end == text.size() || !IsLetter(text[end]));
    if (isWhole || !whole) return true;
  }
  return false;
}

}  // namespace

bool BadWords::IsIn(std::string_view text, App& app) {
  auto list = app.Part<Assets>().Load<BadWords>("texts/bad-words");
  if (!list) return false;
  const std::string upper = UpperCase(text);
  auto holdsAny = [&](const std::vector<std::string>& words, bool whole) {
    return std::any_of(words.begin(), words.end(),
                       [&](const std::string& word) { return Holds(upper, UpperCase(word), whole); });
  };
  return holdsAny(list->words, false) || holdsAny(list->wholeWords, true);
}

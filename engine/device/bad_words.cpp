#include "engine/device/bad_words.h"

#include <algorithm>
#include <cctype>

#include "engine/content/assets.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"

REGISTER_TYPE(BadWords)

void BadWords::Describe(Description& d) { d.Field("words", &BadWords::words); }

bool BadWords::IsIn(std::string_view text, App& app) {
  auto list = app.Part<Assets>().Load<BadWords>("texts/bad-words");
  if (!list) return false;
  auto same = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
  return std::any_of(list->words.begin(), list->words.end(), [&](const std::string& word) {
    return !word.empty() && std::search(text.begin(), text.end(), word.begin(), word.end(), same) != text.end();
  });
}

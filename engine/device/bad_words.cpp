#include "engine/device/bad_words.h"

#include <algorithm>

#include "engine/content/assets.h"
#include "engine/device/letters.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"

REGISTER_TYPE(BadWords)

void BadWords::Describe(Description& d) { d.Field("words", &BadWords::words); }

bool BadWords::IsIn(std::string_view text, App& app) {
  auto list = app.Part<Assets>().Load<BadWords>("texts/bad-words");
  if (!list) return false;
  const std::string upper = UpperCase(text);
  return std::any_of(list->words.begin(), list->words.end(), [&](const std::string& word) {
    return !word.empty() && upper.find(UpperCase(word)) != std::string::npos;
  });
}

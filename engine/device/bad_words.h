// Profanity filter for names, with the words of the asset "texts/bad-words".
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/object/asset.h"

class App;
class Description;

class BadWords : public Asset {
 public:
  static void Describe(Description& d);

  // Returns whether the text contains a listed word, ignoring case.
  static bool IsIn(std::string_view text, App& app);

 private:
  std::vector<std::string> words;       // forbidden anywhere, also inside of other words
  std::vector<std::string> wholeWords;  // forbidden only as whole words, as harmless names contain them
};

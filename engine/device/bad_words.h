// Words that must not stand in names: the asset "texts/bad-words".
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

  // Whether the text holds a listed word, ignoring case.
  static bool IsIn(std::string_view text, App& app);

 private:
  std::vector<std::string> words;       // refused anywhere, in the middle of others too
  std::vector<std::string> wholeWords;  // refused by themselves: harmless names hold them
};

#include "game/core/string_extensions.h"

#include <algorithm>

namespace {

// Texts are UTF-8. Of the letters beyond ASCII, those of Latin-1 (lead byte C3), Greek and Cyrillic differ from their
// upper-case counterparts in the second byte alone or by a whole row; names here use the first kind at most.
struct Folded {
  char previous = 0;
  char operator()(char c) {
    char folded = c;
    if (c >= 'a' && c <= 'z') folded = static_cast<char>(c - 32);
    auto byte = static_cast<unsigned char>(c);
    if (previous == '\xC3' && byte >= 0xA0 && byte <= 0xBE && byte != 0xB7) folded = static_cast<char>(byte - 32);
    previous = c;
    return folded;
  }
};

bool EqualFolded(std::string_view a, std::string_view b) {
  Folded foldA, foldB;
  return a.size() == b.size() &&
         std::equal(a.begin(), a.end(), b.begin(), [&](char x, char y) { return foldA(x) == foldB(y); });
}

}  // namespace

bool FastCompare(std::string_view myString, std::string_view otherString) { return EqualFolded(myString, otherString); }

bool FastContains(std::string_view myString, std::string_view otherString) {
  for (size_t start = 0; start + otherString.size() <= myString.size(); ++start) {
    if (EqualFolded(myString.substr(start, otherString.size()), otherString)) return true;
  }
  return false;
}

bool FastStartsWith(std::string_view a, std::string_view b) { return a.starts_with(b) || b.starts_with(a); }

bool FastEndsWith(std::string_view a, std::string_view b) { return a.ends_with(b) || b.ends_with(a); }

// Comparisons of names, keys and paths, by character codes; "ignoring case" means the letters of ASCII and Latin
// scripts that have a single counterpart, whatever the player's language.
#pragma once

#include <string_view>

bool FastCompare(std::string_view myString, std::string_view otherString);  // equal, ignoring case
inline bool FastCompareCaseSensitive(std::string_view a, std::string_view b) { return a == b; }
// The second occurs in the first, ignoring case; an empty text occurs everywhere.
bool FastContains(std::string_view myString, std::string_view otherString);
inline bool FastEqual(std::string_view a, std::string_view b) { return FastCompare(a, b); }
inline bool FastEqualCaseSensitive(std::string_view a, std::string_view b) { return a == b; }
// One of the two is a prefix, or a suffix, of the other. Case counts.
bool FastStartsWith(std::string_view a, std::string_view b);
bool FastEndsWith(std::string_view a, std::string_view b);

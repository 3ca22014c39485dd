// Comparisons of names, keys and paths, by character codes and whatever the player's language.
#pragma once

#include <string>
#include <string_view>

bool FastCompare(std::string_view myString, std::string_view otherString);  // equal, ignoring case
inline bool FastCompareCaseSensitive(std::string_view a, std::string_view b) { return a == b; }
// The second occurs in the first, ignoring case; an empty text occurs everywhere.
bool FastContains(std::string_view myString, std::string_view otherString);
inline bool FastEqual(std::string_view a, std::string_view b) { return FastCompare(a, b); }
inline bool FastEqualCaseSensitive(std::string_view a, std::string_view b) { return a == b; }
// One of the two is a prefix, or a suffix, of the other. Case counts.
inline bool FastStartsWith(std::string_view a, std::string_view b) { return a.starts_with(b) || b.starts_with(a); }
inline bool FastEndsWith(std::string_view a, std::string_view b) { return a.ends_with(b) || b.ends_with(a); }

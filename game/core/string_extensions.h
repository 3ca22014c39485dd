// Comparisons of names, keys and paths. They do not depend on the player's language.
#pragma once

#include <string>
#include <string_view>

bool FastCompare(std::string_view myString, std::string_view otherString);  // equal, ignoring case
inline bool FastCompareCaseSensitive(std::string_view a, std::string_view b) { return a == b; }
// Tells whether the first contains the second, ignoring case. Every text contains the empty one.
bool FastContains(std::string_view myString, std::string_view otherString);
inline bool FastEqual(std::string_view a, std::string_view b) { return FastCompare(a, b); }
inline bool FastEqualCaseSensitive(std::string_view a, std::string_view b) { return a == b; }
// True if either text is a prefix (or suffix) of the other. Case-sensitive.
inline bool FastStartsWith(std::string_view a, std::string_view b) { return a.starts_with(b) || b.starts_with(a); }
inline bool FastEndsWith(std::string_view a, std::string_view b) { return a.ends_with(b) || b.ends_with(a); }

#include "game/core/string_extensions.h"

#include "engine/device/letters.h"

bool FastCompare(std::string_view myString, std::string_view otherString) {
  if (myString == otherString) return true;
  // Upper and lower case have the same number of bytes, except for a few letters that no name contains.
  return myString.size() == otherString.size() && UpperCase(myString) == UpperCase(otherString);
}

bool FastContains(std::string_view myString, std::string_view otherString) {
  return UpperCase(myString).find(UpperCase(otherString)) != std::string::npos;
}

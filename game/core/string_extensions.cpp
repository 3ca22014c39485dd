#include "game/core/string_extensions.h"

#include "engine/device/letters.h"

bool FastCompare(std::string_view myString, std::string_view otherString) {
  if (myString == otherString) return true;
  // The two cases of a letter are equally long, but for a few that stand in no name.
  return myString.size() == otherString.size() && UpperCase(myString) == UpperCase(otherString);
}

bool FastContains(std::string_view myString, std::string_view otherString) {
  return UpperCase(myString).find(UpperCase(otherString)) != std::string::npos;
}

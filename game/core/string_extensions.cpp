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

std::string BeginningOf(const std::string& text, size_t mostBytes) {
  if (text.size() <= mostBytes) return text;
  const auto isInsideLetter = [](char byte) { return (byte & 0xC0) == 0x80; };  // UTF-8
  while (mostBytes > 0 && isInsideLetter(text[mostBytes])) --mostBytes;
  return text.substr(0, mostBytes);
}

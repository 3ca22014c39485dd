// Finds bad words in the names that players give themselves, also where they are disguised.
#pragma once

#include <string>

namespace WordFilter {
bool IsUserNameContainsBadWords(const std::string& username);
}

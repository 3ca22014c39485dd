// Detects bad words in player names, also disguised ones.
#pragma once

#include <string>

namespace WordFilter {
bool IsUserNameContainsBadWords(const std::string& username);
}

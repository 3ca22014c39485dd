// Texts in files that survive a crash and a power cut.
#pragma once

#include <optional>
#include <string>
#include <string_view>

// Never seen half written: a reader finds the old text or the new one. The old one is kept beside it.
bool WriteFileAtomically(const std::string& path, std::string_view text);
std::string BackupPath(const std::string& path);  // where that is
// What writers that were killed in the middle have left beside it. Only for one who knows that nobody is writing.
void ClearRemains(const std::string& path);
// None when it cannot be read, which says nothing about what it holds.
std::optional<std::string> ReadTextFile(const std::string& path);

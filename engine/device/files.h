// Atomic file writes: text files that survive a crash or a power failure.
#pragma once

#include <optional>
#include <string>
#include <string_view>

// Replaces the file atomically: readers see the old text or the new one. Keeps the old file as a backup.
bool WriteFileAtomically(const std::string& path, std::string_view text);
std::string BackupPath(const std::string& path);  // of that backup
// Removes temporary files of writers that were killed. Call it only while nothing else writes the file.
void ClearRemains(const std::string& path);
// Empty if the file cannot be read. It may still contain valid data.
std::optional<std::string> ReadTextFile(const std::string& path);

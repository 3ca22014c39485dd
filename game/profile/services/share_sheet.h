// Shares texts and pictures with friends, in the platform's own way. A card then shows the text, or tells where the
// picture is saved.
#pragma once

#include <string>

#include "engine/object/event.h"

struct Picture;

namespace ShareSheet {
// Calls back with true after the card is closed, or with false on failure. Without a file, only the text is shared,
// e.g. a link.
void Show(const std::string& text, const std::string& file, Callback<bool> onDone);
void Show(const std::string& text, const Picture& picture, const std::string& name, Callback<bool> onDone);
}  // namespace ShareSheet

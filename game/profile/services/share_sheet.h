// Where the player gives a picture to friends. Without the platform's own way to do that it is saved beside his
// progress, and a card tells where.
#pragma once

#include <string>

#include "engine/object/event.h"

struct Picture;

namespace ShareSheet {
// Answers whether he has done so, once the card is closed. Without a file it tells the text, an address for example.
void Show(const std::string& text, const std::string& file, Callback<bool> onDone);
void Show(const std::string& text, const Picture& picture, const std::string& name, Callback<bool> onDone);
}  // namespace ShareSheet

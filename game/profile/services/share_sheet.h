// Offers something to the player's friends. A machine without a way to do so tells him on a card what he can give on by
// himself.
#pragma once

#include <string>

#include "engine/object/event.h"

namespace ShareSheet {
// file: a picture, or none. Answers in a later frame whether it was shared.
void Show(const std::string& text, const std::string& file, Callback<bool> onDone);
}  // namespace ShareSheet

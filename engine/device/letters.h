// Letters in texts, which are UTF-8.
#pragma once

#include <string>
#include <string_view>

// Of any script, and the same whatever language the player speaks. For comparisons that ignore case.
std::string UpperCase(std::string_view text);

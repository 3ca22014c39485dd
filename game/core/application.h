// What a store and the player know this game by.
#pragma once

inline constexpr const char* ApplicationVersion = "1.0.50";

// Name, version and identifier of the game, as players and stores see them.
#pragma once

inline constexpr const char* ApplicationVersion = "1.0.50";

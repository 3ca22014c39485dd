// Stored times as the player's clock shows them.
#pragma once

#include <string>

double ToLocalTime(double utc);
int LocalHour(double utc);
std::string LocalTimeText(double utc);  // "14:05 Mon-03-Aug"

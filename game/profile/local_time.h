// Stored times as the player's clock shows them.
#pragma once

#include <string>

double ToLocalTime(double utc);
int LocalHour(double utc);
std::string LocalTimeText(double utc);  // "14:05 Mon-03-Aug"

// For what is given once in so many seconds, or once a day. Setting the clock back brings it no sooner. Only what lies
// more than a month ahead doesn't count: there the clock was wrong.
bool HasPassed(double since, double now, double seconds);
bool IsNewDay(double since, double now);

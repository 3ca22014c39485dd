// Converts stored UTC times to the player's local time.
#pragma once

#include <string>

double ToLocalTime(double utc);
int LocalHour(double utc);
std::string LocalTimeText(double utc);  // "14:05 Mon-03-Aug"

// For rewards that are given once per interval, or once a day. Setting the clock back does not bring them sooner. But
// if `since` is more than a month in the future, the clock was wrong then, and the time counts as passed.
bool HasPassed(double since, double now, double seconds);
bool IsNewDay(double since, double now);

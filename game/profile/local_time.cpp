#include "game/profile/local_time.h"

#include <cmath>

#include "game/core/string_library.h"
#include "game/core/utils.h"

namespace {
constexpr double Day = 24 * 3600;
}

double ToLocalTime(double utc) { return utc + Utils::CurrentTime() - Utils::CurrentUtcTime(); }

int LocalHour(double utc) {
  const double hours = std::floor(ToLocalTime(utc) / 3600);
  return static_cast<int>(hours - 24 * std::floor(hours / 24));
}

bool HasPassed(double since, double now, double seconds) {
  constexpr double Month = 31 * Day;
  return now - since >= seconds || since - now > Month;
}

bool IsNewDay(double since, double now) {
  return HasPassed(Day * std::floor(since / Day), Day * std::floor(now / Day), Day);
}

std::string LocalTimeText(double utc) {
  return StringLibrary::TryFormat("{0:H:mm ddd-dd-MMM}", {Moment{ToLocalTime(utc)}});
}

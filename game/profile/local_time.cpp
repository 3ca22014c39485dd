#include "game/profile/local_time.h"

#include <cmath>

#include "game/core/string_library.h"
#include "game/core/utils.h"

double ToLocalTime(double utc) { return utc + Utils::CurrentTime() - Utils::CurrentUtcTime(); }

int LocalHour(double utc) {
  const double hours = std::floor(ToLocalTime(utc) / 3600);
  return static_cast<int>(hours - 24 * std::floor(hours / 24));
}

std::string LocalTimeText(double utc) {
  return StringLibrary::TryFormat("{0:H:mm ddd-dd-MMM}", {Moment{ToLocalTime(utc)}});
}

#include "engine/render/pace.h"

#include <algorithm>
#include <cmath>

Pace Pace::For(int ofScreen, int wanted) {
  Pace pace;
  pace.interval = std::max((ofScreen + wanted / 2) / wanted, 1);
  pace.seconds = static_cast<double>(pace.interval) / ofScreen;
  pace.isScreens = std::fabs(pace.seconds * wanted - 1) < 0.03;  // 59 and 61 are as good as 60
  if (!pace.isScreens) pace = {1, 1.0 / wanted, false};
  return pace;
}

double Pace::Next(double began, double& planned) const {
  // A little early: who sleeps into the next picture of the screen shows this one twice.
  if (isScreens) return planned = began + 0.9 * seconds;
  return planned = std::max(planned + seconds, began);
}

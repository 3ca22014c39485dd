#include "engine/render/frame_pacing.h"

#include <algorithm>
#include <cmath>

FramePacing FramePacing::For(int ofScreen, int wanted) {
  FramePacing pacing;
  pacing.interval = std::max((ofScreen + wanted / 2) / wanted, 1);
  pacing.seconds = static_cast<double>(pacing.interval) / ofScreen;
  pacing.isScreens = std::fabs(pacing.seconds * wanted - 1) < 0.03;  // 59 and 61 are as good as 60
  if (!pacing.isScreens) pacing = {1, 1.0 / wanted, false};
  return pacing;
}

double FramePacing::Next(double began, double& planned) const {
  // A little early: waking up after the next refresh would show the last frame twice.
  if (isScreens) return planned = began + 0.9 * seconds;
  return planned = std::max(planned + seconds, began);
}

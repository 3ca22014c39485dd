#include "engine/math/scalar.h"

#include <algorithm>
#include <limits>

int RoundToInt(double value) {
  using Int = std::numeric_limits<int>;
  if (std::isnan(value)) return 0;
  return static_cast<int>(std::nearbyint(std::clamp<double>(value, Int::min(), Int::max())));
}

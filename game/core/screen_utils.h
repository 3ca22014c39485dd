// Measures of the screen.
#pragma once

namespace ScreenUtils {
// Dots per inch of the picture that the game renders: 70 % of the screen's. 0 or less if unknown.
float GetRealDpi();
}  // namespace ScreenUtils

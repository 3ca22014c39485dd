// Measures of the screen.
#pragma once

namespace ScreenUtils {
// Dots per inch of what the game draws, which is seven tenths of the device's. 0 or less: unknown.
float GetRealDpi();
}  // namespace ScreenUtils

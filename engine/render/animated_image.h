// Writes pictures as an animated image (GIF) that runs in a loop.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/render/texture.h"

// All of one size. May run on any thread; `progress` is told 0 to 1 after each picture. False when the file could not
// be written: then there is none.
bool SaveAnimatedImage(const std::string& file, const std::vector<Picture>& pictures, float picturesPerSecond,
                       const std::function<void(float)>& progress);

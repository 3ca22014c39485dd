// Writes pictures as a looping animated GIF.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/render/texture.h"

// One recorded frame, without opacity. Copies share its pixels.
class ClipFrame {
 public:
  explicit ClipFrame(const Picture& picture);
  int Width() const { return _width; }
  int Height() const { return _height; }
  Picture Whole() const;

 private:
  int _width, _height;
  std::shared_ptr<const std::vector<uint8_t>> _pixels;  // three bytes each
};

// All pictures must have the same size. May run on any thread; `progress` is called with 0 to 1 after each picture. If
// writing fails, returns false and leaves no file.
bool SaveAnimatedImage(const std::string& file, const std::vector<ClipFrame>& pictures, float picturesPerSecond,
                       const std::function<void(float)>& progress);

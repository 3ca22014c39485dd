// Writes pictures as an animated image (GIF) that runs in a loop.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/render/texture.h"

// One of many pictures of what was on the screen: without opacity, and shared by all its copies.
class ClipFrame {
 public:
  explicit ClipFrame(const Picture& picture);
  int Width() const { return _width; }
  int Height() const { return _height; }
  Picture Whole() const;

 private:
  int _width, _height;
  std::shared_ptr<const std::vector<uint8_t>> _pixels;  // of three bytes
};

// All of one size. May run on any thread; `progress` is told 0 to 1 after each picture. False when the file could not
// be written: then there is none.
bool SaveAnimatedImage(const std::string& file, const std::vector<ClipFrame>& pictures, float picturesPerSecond,
                       const std::function<void(float)>& progress);

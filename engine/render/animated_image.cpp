#include "engine/render/animated_image.h"

#include <gif_lib.h>

#include <cmath>
#include <cstdio>
#include <memory>

namespace {

using Colours = std::unique_ptr<ColorMapObject, void (*)(ColorMapObject*)>;

// The extension that makes a GIF repeat forever.
bool WriteLoop(GifFileType* gif) {
  const GifByteType again[] = {1, 0, 0};
  return EGifPutExtensionLeader(gif, APPLICATION_EXT_FUNC_CODE) && EGifPutExtensionBlock(gif, 11, "NETSCAPE2.0") &&
         EGifPutExtensionBlock(gif, 3, again) && EGifPutExtensionTrailer(gif);
}

bool WritePicture(GifFileType* gif, const Picture& picture, int hundredths) {
  const int width = picture.width, height = picture.height, size = width * height;
  std::vector<GifByteType> parts[3], indices(size);
  for (int part = 0; part < 3; ++part) {
    for (int i = 0; i < size; ++i) parts[part].push_back(picture.pixels[4 * static_cast<size_t>(i) + part]);
  }
  const Colours colours(GifMakeMapObject(256, nullptr), GifFreeMapObject);
  int count = 256;
  if (!colours || GifQuantizeBuffer(width, height, &count, parts[0].data(), parts[1].data(), parts[2].data(),
                                    indices.data(), colours->Colors) == GIF_ERROR) {
    return false;
  }
  const GraphicsControlBlock control{DISPOSE_DO_NOT, false, hundredths, NO_TRANSPARENT_COLOR};
  GifByteType block[4];
  EGifGCBToExtension(&control, block);
  if (!EGifPutExtension(gif, GRAPHICS_EXT_FUNC_CODE, 4, block)) return false;
  if (!EGifPutImageDesc(gif, 0, 0, width, height, false, colours.get())) return false;
  for (int y = height - 1; y >= 0; --y) {  // the top row first
    if (!EGifPutLine(gif, &indices[static_cast<size_t>(y) * width], width)) return false;
  }
  return true;
}

}  // namespace

ClipFrame::ClipFrame(const Picture& picture) : _width(picture.width), _height(picture.height) {
  std::vector<uint8_t> pixels;
  pixels.reserve(picture.pixels.size() / 4 * 3);
  for (size_t i = 0; i < picture.pixels.size(); ++i) {
    if (i % 4 < 3) pixels.push_back(picture.pixels[i]);
  }
  _pixels = std::make_shared<const std::vector<uint8_t>>(std::move(pixels));
}

Picture ClipFrame::Whole() const {
  Picture picture{_width, _height, std::vector<uint8_t>(_pixels->size() / 3 * 4, 255)};
  for (size_t i = 0; i < _pixels->size(); ++i) picture.pixels[i / 3 * 4 + i % 3] = (*_pixels)[i];
  return picture;
}

bool SaveAnimatedImage(const std::string& file, const std::vector<ClipFrame>& pictures, float picturesPerSecond,
                       const std::function<void(float)>& progress) {
  GifFileType* gif = pictures.empty() ? nullptr : EGifOpenFileName(file.c_str(), false, nullptr);
  if (!gif) return false;
  EGifSetGifVersion(gif, true);
  bool isGood = EGifPutScreenDesc(gif, pictures[0].Width(), pictures[0].Height(), 8, 0, nullptr) && WriteLoop(gif);
  for (size_t i = 0; i < pictures.size() && isGood; ++i) {
    // GIF stores times in hundredths of a second. Rounding the sum, not each delay, keeps the total length.
    auto time = [&](size_t picture) { return std::lround(100 * static_cast<float>(picture) / picturesPerSecond); };
    isGood = WritePicture(gif, pictures[i].Whole(), static_cast<int>(time(i + 1) - time(i)));
    progress(static_cast<float>(i + 1) / static_cast<float>(pictures.size()));
  }
  isGood &= EGifCloseFile(gif, nullptr) == GIF_OK;
  if (!isGood) std::remove(file.c_str());
  return isGood;
}

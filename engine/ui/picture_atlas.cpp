#include "engine/ui/picture_atlas.h"

#include <algorithm>

PictureAtlas::PictureAtlas(App&) { _white = Add({4, 4, std::vector<uint8_t>(64, 255)}); }

PictureAtlas::Place PictureAtlas::Find(Texture* picture) {
  if (!picture || picture->Width() == 0) {  // from the middle, where nothing else can shine in
    return {_white.texture, _white.min + _white.size / 2, {}};
  }
  if (std::max(picture->Width(), picture->Height()) > Largest || picture->repeats) return {picture, {}, Vector2::One};
  auto [found, isNew] = _entries.try_emplace(picture);
  Entry& entry = found->second;
  // An address may come to hold another picture.
  if (!isNew && entry.picture == picture && entry.version == picture->Version()) return entry.place;
  entry = {picture, picture->Version(), Add(picture->Pixels())};
  return entry.place;
}

PictureAtlas::Place PictureAtlas::Add(const Picture& picture) {
  const int width = picture.width + 2 * Margin, height = picture.height + 2 * Margin;
  if (_x + width > PageSize) {
    _x = 0;
    _y += _rowHeight;
    _rowHeight = 0;
  }
  if (_pages.empty() || _y + height > PageSize) {
    _x = _y = _rowHeight = 0;
    _pages.push_back(std::make_unique<Texture>());
    _pages.back()->repeats = false;
    _pages.back()->SetPixels({PageSize, PageSize, std::vector<uint8_t>(4 * PageSize * PageSize)});
  }
  Picture page = _pages.back()->TakePixels();
  for (int y = 0; y < height; ++y) {  // its edge goes on around it, for coarser copies mix neighbours
    const int fromY = std::clamp(y - Margin, 0, picture.height - 1);
    for (int x = 0; x < width; ++x) {
      const int fromX = std::clamp(x - Margin, 0, picture.width - 1);
      std::copy_n(&picture.pixels[4 * (static_cast<size_t>(fromY) * picture.width + fromX)], 4,
                  &page.pixels[4 * (static_cast<size_t>(_y + y) * PageSize + _x + x)]);
    }
  }
  _pages.back()->SetPixels(std::move(page));
  const Vector2 corner{static_cast<float>(_x + Margin), static_cast<float>(_y + Margin)};
  const Vector2 size{static_cast<float>(picture.width), static_cast<float>(picture.height)};
  _x += width;
  _rowHeight = std::max(_rowHeight, height);
  return {_pages.back().get(), corner / PageSize, size / PageSize};
}

#include "engine/render/texture_atlas.h"

#include <algorithm>
#include <cstring>

#include "engine/object/app.h"
#include "engine/render/distance_field.h"

namespace {
// Positions and sizes are multiples of this, so that they are whole pixels in the mipmaps, too.
constexpr int Grain = 4;
int RoundUp(int size) { return (size + Grain - 1) / Grain * Grain; }
}  // namespace

TextureAtlas::TextureAtlas(App& app) {
  _look.shader = Shader::Clear;
  _white.SetPixels({1, 1, {255, 255, 255, 255}});
  app.At(
      Phase::Messages, [this] { BeginFrame(); }, -900);
}

void TextureAtlas::BeginFrame() {
  _newLetters = 0;
  if (!_isFull) return;
  for (Pages* pages : {&_letters, &_pictures}) {
    pages->count = 0;
    pages->shelves.clear();
    pages->pending.clear();
  }
  _known.clear();
  _isFull = false;
  _lettersSince = ++_version;
}

// Returns the lowest shelf that is high enough, or a new one if it would waste more than half of its height. Null if
// the atlas is full.
TextureAtlas::Shelf* TextureAtlas::Pages::FindShelf(int width, int height) {
  Shelf* best = nullptr;
  for (Shelf& shelf : shelves) {
    const bool fits = shelf.height >= height && shelf.height <= 2 * height && shelf.x + width <= PageSize;
    if (fits && (!best || shelf.height < best->height)) best = &shelf;
  }
  if (best) return best;
  int page = count - 1, y = 0;
  for (const Shelf& shelf : shelves) {
    if (shelf.page == page) y = std::max(y, shelf.y + shelf.height);
  }
  if (page < 0 || y + height > PageSize) {
    if (++page == maxCount) return nullptr;
    ++count;
    y = 0;
  }
  return &shelves.emplace_back(Shelf{page, y, height, 0});
}

// The pixels begin with the bottom row.
TextureAtlas::Place TextureAtlas::Pages::Add(int width, int height, const uint8_t* pixels, int firstPage) {
  const int wide = RoundUp(width + 2 * Gap), high = RoundUp(height + 2 * Gap);
  Shelf* shelf = FindShelf(wide, high);
  if (!shelf) return {};
  Piece& piece = pending.emplace_back(Piece{shelf->page, shelf->x, shelf->y, wide, high, {}});
  piece.pixels.resize(static_cast<size_t>(wide) * high * bytes);
  for (int y = 0; y < high; ++y) {
    const uint8_t* from = pixels + static_cast<size_t>(std::clamp(y - Gap, 0, height - 1)) * width * bytes;
    uint8_t* to = &piece.pixels[static_cast<size_t>(y) * wide * bytes];
    // Repeats the edge pixels in the gap.
    for (int x = 0; x < Gap; ++x) std::memcpy(to + x * bytes, from, bytes);
    std::memcpy(to + Gap * bytes, from, static_cast<size_t>(width) * bytes);
    const uint8_t* last = from + (width - 1) * bytes;
    for (int x = Gap + width; x < wide; ++x) std::memcpy(to + x * bytes, last, bytes);
  }
  const Vector2 corner{static_cast<float>(shelf->x + Gap), static_cast<float>(shelf->y + Gap)};
  const Vector2 size{static_cast<float>(width), static_cast<float>(height)};
  shelf->x += wide;
  return {corner / PageSize, (corner + size) / PageSize, static_cast<uint8_t>(firstPage + shelf->page)};
}

TextureAtlas::Place TextureAtlas::PlaceOf(const Texture& picture) {
  const int width = picture.Width(), height = picture.Height();
  if (picture.isTarget || width == 0 || width > MaxPictureSize || height > MaxPictureSize) return {};
  auto [entry, isNew] = _known.try_emplace(&picture);
  Known& known = entry->second;
  if (isNew || known.picture != &picture) {
    known = {&picture, picture.Version(), _pictures.Add(width, height, picture.Pixels().pixels.data(), 1)};
    _isFull |= !known.place;
    picture.ForgetPainted();  // the atlas has it now
  } else if (known.place && known.version != picture.Version()) {
    known.place = {};
    ++_version;
  }
  return known.place;
}

TextureAtlas::Place TextureAtlas::AddLetter(const DistanceField& letter) {
  ++_newLetters;
  std::vector<uint8_t> upwards;
  for (int y = letter.height - 1; y >= 0; --y) {
    const auto row = letter.pixels.begin() + static_cast<ptrdiff_t>(y) * letter.width;
    upwards.insert(upwards.end(), row, row + letter.width);
  }
  const Place place = _letters.Add(letter.width, letter.height, upwards.data(), FirstLetterPage);
  _isFull |= !place;
  return place;
}

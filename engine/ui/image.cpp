#include "engine/ui/image.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "engine/ui/canvas_painter.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/sprite.h"

namespace {

Vector2 SizeOf(const Texture& picture) {
  if (const auto* sprite = dynamic_cast<const Sprite*>(&picture)) return sprite->Size();
  return {static_cast<float>(picture.Width()), static_cast<float>(picture.Height())};
}

// Where nine-slice scaling cuts a picture, in the rectangle and in texture coordinates. The outer slices keep their
// size, or share the room if there is too little.
struct Cuts {
  float at[4], uv[4];
  Cuts(float start, float size, float before, float after, float picture) {
    const float shrink = before + after > size ? size / (before + after) : 1;
    const float places[] = {start, start + before * shrink, start + size - after * shrink, start + size};
    const float parts[] = {0, before / picture, 1 - after / picture, 1};
    std::copy_n(places, 4, at);
    std::copy_n(parts, 4, uv);
  }
};

}  // namespace

const EnumMembers& MembersOf(Image::Fill) {
  static const EnumMembers members{{"Whole", 0}, {"Right", 1}, {"Up", 2}};
  return members;
}

void Image::Describe(Description& d) {
  ScreenElement::Describe(d);
  d.Field("picture", &Image::_picture).Field("keepsShape", &Image::_keepsShape).Field("covers", &Image::_covers);
  d.Field("fill", &Image::_fill).Field("amount", &Image::_amount);
}
REGISTER_TYPE(Image)

void Image::SetPicture(Texture* picture) {
  if (_picture == picture) return;
  _picture = picture;
  LooksNew();
}

void Image::SetNativeSize() {
  if (_picture && Rectangle()) Rectangle()->SetSizeDelta(SizeOf(*_picture));
}

void Image::SetFill(Fill direction) {
  _fill = direction;
  LooksNew();
}

void Image::SetFillAmount(float amount) {
  amount = Clamp01(amount);
  if (amount == _amount) return;
  _amount = amount;
  LooksNew();
}

void Image::Draw(CanvasPainter& painter) {
  Vector2 min = Rectangle()->Min(), size = Rectangle()->Size();
  Texture* picture = _picture.Get();
  const Vector2 own = picture ? SizeOf(*picture) : Vector2::Zero;
  if (_keepsShape && own.x > 0 && own.y > 0) {
    const Vector2 fitted = own * std::min(size.x / own.x, size.y / own.y);
    min += (size - fitted) / 2;
    size = fitted;
  }
  if (_covers && own.x > 0 && own.y > 0) {
    const Vector2 seen = size / (std::max(size.x / own.x, size.y / own.y) * 2);  // half of it
    const Vector2 from{0.5f - seen.x / own.x, 0.5f - seen.y / own.y};
    return painter.AddPicture(picture, {min, min + size, from, Vector2::One - from}, GetColour());
  }
  const Vector2 share{_fill == Fill::Right ? _amount : 1, _fill == Fill::Up ? _amount : 1};
  size = Scale(size, share);
  if (size.x <= 0 || size.y <= 0) return;

  const auto* sprite = dynamic_cast<const Sprite*>(picture);
  if (!sprite || sprite->Border() == Vector4::Zero) {  // only the filled part
    return painter.AddPicture(picture, {min, min + size, {}, share}, GetColour());
  }
  const Vector4& border = sprite->Border();
  const Cuts x(min.x, size.x, border.x, border.z, own.x), y(min.y, size.y, border.y, border.w, own.y);
  for (int i = 0; i < 9; ++i) {
    const int column = i % 3, row = i / 3;
    painter.AddPicture(picture,
                       {{x.at[column], y.at[row]},
                        {x.at[column + 1], y.at[row + 1]},
                        {x.uv[column], y.uv[row]},
                        {x.uv[column + 1], y.uv[row + 1]}},
                       GetColour());
  }
}

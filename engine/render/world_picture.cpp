#include "engine/render/world_picture.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/render/draw_list.h"
#include "engine/render/texture_atlas.h"

void WorldPicture::Describe(Description& d) {
  Renderer::Describe(d);
  d.Field("picture", &WorldPicture::_picture).Field("colour", &WorldPicture::_colour);
  d.Field("size", &WorldPicture::_size);
}
REGISTER_TYPE(WorldPicture)

Matrix4 WorldPicture::Place() const {
  return GetTransform().LocalToWorld() * Matrix4::TRS({}, Quaternion::Identity, {_size.x, _size.y, 1});
}

Box WorldPicture::Bounds() const {
  Box square;
  square.Grow(Vector3{-0.5f, -0.5f, 0});
  square.Grow(Vector3{0.5f, 0.5f, 0});
  return Around(square, Place());
}

void WorldPicture::Collect(DrawList& list) {
  TextureAtlas& atlas = GetApp().Part<TextureAtlas>();
  if (_filledAt != atlas.Version()) {
    const TextureAtlas::Place place = _picture ? atlas.PlaceOf(*_picture) : atlas.White();
    if (!place) return;
    std::vector<Vertex> corners(4);
    for (int i = 0; i < 4; ++i) {
      const bool right = i & 1, top = i & 2;
      corners[i].position = {right ? 0.5f : -0.5f, top ? 0.5f : -0.5f, 0};
      corners[i].normal = Vector3::Back;
      corners[i].uv = {right ? place.max.x : place.min.x, top ? place.max.y : place.min.y};
      corners[i].page = place.page;
    }
    _mesh.Set(std::move(corners), {0, 2, 1, 1, 2, 3});
    _filledAt = atlas.Version();
  }
  Drawing drawing = Draw(_mesh);
  drawing.material = &atlas.Look();
  drawing.matrix = Place();
  drawing.tint = _colour;
  list.items.push_back(drawing);
}

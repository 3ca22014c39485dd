#include "engine/ui/canvas_painter.h"

#include "engine/object/app.h"
#include "engine/render/draw_list.h"
#include "engine/ui/rect_transform.h"

CanvasPainter::CanvasPainter(App& app) : _atlas(app.Part<TextureAtlas>()) {}

void CanvasPainter::Begin(const Transform& canvas) {
  _used = 0;
  _version = _atlas.Version();
  _toCanvas = Inverse(canvas.LocalToWorld());
  _edges.clear();
  _clips.clear();
}

void CanvasPainter::Enter(const Transform& place, float alpha, const std::vector<const RectTransform*>& clips) {
  const Matrix4 matrix = _toCanvas * place.LocalToWorld();
  const float* m = matrix.m;
  _place = {{m[12], m[13], m[14]}, {m[0], m[1], m[2]}, {m[4], m[5], m[6]}};
  _alpha = alpha;
  if (clips == _clips) return;
  _clips = clips;
  _edges.clear();
  for (const RectTransform* clip : clips) {
    const Matrix4 matrix = _toCanvas * clip->GetTransform().LocalToWorld();
    const Vector2 min = clip->Min(), max = min + clip->Size();
    const Vector2 corners[] = {min, {max.x, min.y}, max, {min.x, max.y}};
    for (int i = 0; i < 4; ++i) {
      const Vector3 a = TransformPoint(matrix, {corners[i].x, corners[i].y, 0});
      const Vector3 b = TransformPoint(matrix, {corners[(i + 1) % 4].x, corners[(i + 1) % 4].y, 0});
      const Vector2 inwards{a.y - b.y, b.x - a.x};
      _edges.push_back({inwards.x, inwards.y, -Dot(inwards, {a.x, a.y})});
    }
  }
}

CanvasPainter::Batch& CanvasPainter::BatchFor(Texture* picture) {
  if (_used > 0) {
    Batch& last = *_batches[_used - 1];
    if (!picture || !last.picture || last.picture == picture) {
      if (picture) last.picture = picture;
      return last;
    }
  }
  if (_used == _batches.size()) {
    _batches.push_back(std::make_unique<Batch>());
    _batches.back()->material.shader = Shader::Clear;
  }
  Batch& batch = *_batches[_used++];
  batch.picture = picture;
  batch.vertices.clear();
  batch.indices.clear();
  return batch;
}

void CanvasPainter::AddPicture(Texture* picture, const Quad& quad, const Colour& colour) {
  const bool isPlain = !picture || picture->Width() == 0;
  const TextureAtlas::Place place = isPlain ? _atlas.White() : _atlas.PlaceOf(*picture);
  Vertex look;
  look.page = place.page;
  if (!place) return Add(BatchFor(isPlain ? nullptr : picture), quad, colour, look);
  Quad placed = quad;
  const Vector2 size = place.max - place.min;
  placed.uvMin = place.min + Scale(quad.uvMin, size);
  placed.uvMax = place.min + Scale(quad.uvMax, size);
  Add(BatchFor(nullptr), placed, colour, look);
}

bool CanvasPainter::HasLetters(const std::vector<TextLayout::Letter>& letters) {
  const bool isDrawn = Font::IsDrawn(letters, _atlas);
  if (!isDrawn) _version = 0;
  return isDrawn;
}

void CanvasPainter::AddLetter(Glyph& glyph, const Vector2& min, const Vector2& max, const Colour& colour,
                              bool isOutline) {
  const TextureAtlas::Place place = Font::PlaceOf(glyph, _atlas);
  Vertex look;
  look.page = place.page;
  look.glow = isOutline ? 255 : 0;
  if (place) Add(BatchFor(nullptr), {min, max, place.min, place.max}, colour, look);
}

void CanvasPainter::Add(Batch& batch, const Quad& quad, const Colour& colour, Vertex look) {
  look.SetColour({colour.r, colour.g, colour.b, colour.a * _alpha});
  look.normal = Vector3::Back;
  const Vector3 origin = _place.origin, x0 = _place.right * quad.min.x, x1 = _place.right * quad.max.x;
  const Vector3 low = origin + _place.up * quad.min.y, high = origin + _place.up * quad.max.y;
  const Corner corners[] = {{low + x0, quad.uvMin},
                            {low + x1, {quad.uvMax.x, quad.uvMin.y}},
                            {high + x1, quad.uvMax},
                            {high + x0, {quad.uvMin.x, quad.uvMax.y}}};
  if (_edges.empty()) return Write(batch, corners, look);
  std::vector<Corner> seen(corners, corners + 4);
  for (const Vector3& edge : _edges) {
    if (seen.size() < MaxCorners) Clip(seen, edge);  // clipping by a line adds one at the most
  }
  Write(batch, seen, look);
}

void CanvasPainter::Write(Batch& batch, std::span<const Corner> corners, const Vertex& look) {
  const auto start = static_cast<uint32_t>(batch.vertices.size());
  Vertex copies[MaxCorners];
  uint32_t indices[3 * MaxCorners];
  size_t count = 0;
  for (uint32_t i = 0; i < corners.size(); ++i) {
    copies[i] = look;
    copies[i].position = corners[i].position;
    copies[i].uv = corners[i].uv;
    if (i < 2) continue;
    indices[count++] = start;
    indices[count++] = start + i;
    indices[count++] = start + i - 1;
  }
  batch.vertices.insert(batch.vertices.end(), copies, copies + corners.size());
  batch.indices.insert(batch.indices.end(), indices, indices + count);
}

void CanvasPainter::Clip(std::vector<Corner>& corners, const Vector3& edge) {
  auto side = [&](const Corner& one) { return edge.x * one.position.x + edge.y * one.position.y + edge.z; };
  if (std::all_of(corners.begin(), corners.end(), [&](const Corner& one) { return side(one) >= 0; })) return;
  std::vector<Corner> kept;
  for (size_t i = 0; i < corners.size(); ++i) {
    const Corner &a = corners[i], &b = corners[(i + 1) % corners.size()];
    const float from = side(a), to = side(b);
    if (from >= 0) kept.push_back(a);
    if ((from >= 0) != (to >= 0)) {
      const float t = from / (from - to);
      kept.push_back({Lerp(a.position, b.position, t), Lerp(a.uv, b.uv, t)});
    }
  }
  corners = std::move(kept);
}

void CanvasPainter::Finish() {
  static const ValueId picture = ValueIdOf("_MainTex");
  for (size_t i = 0; i < _used; ++i) {
    Batch& batch = *_batches[i];
    batch.material.values.Set(picture, batch.picture.Get());
    const size_t vertices = batch.vertices.size(), indices = batch.indices.size();
    batch.mesh.Set(std::exchange(batch.vertices, {}), std::exchange(batch.indices, {}));
    batch.vertices.reserve(vertices);  // the next time will most likely need as much
    batch.indices.reserve(indices);
  }
}

bool CanvasPainter::IsOutdated() const { return _version != _atlas.Version(); }

int CanvasPainter::Collect(DrawList& list, const Transform& canvas, int order, int layer) {
  for (size_t i = 0; i < _used; ++i) {
    if (_batches[i]->mesh.Indices().empty()) continue;
    Drawing drawing;
    drawing.mesh = &_batches[i]->mesh;
    drawing.material = &_batches[i]->material;
    drawing.matrix = canvas.LocalToWorld();
    drawing.layer = layer;
    drawing.order = order++;
    list.items.push_back(drawing);
  }
  return order;
}

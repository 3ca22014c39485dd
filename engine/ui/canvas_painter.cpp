#include "engine/ui/canvas_painter.h"

#include "engine/object/app.h"
#include "engine/render/draw_list.h"
#include "engine/ui/picture_atlas.h"
#include "engine/ui/rect_transform.h"

CanvasPainter::CanvasPainter(App& app) : _atlas(app.Part<PictureAtlas>()) {}

void CanvasPainter::Begin(const Transform& canvas) {
  _used = 0;
  _toCanvas = Inverse(canvas.LocalToWorld());
  _edges.clear();
  _clips.clear();
}

void CanvasPainter::Enter(const Transform& place, float alpha, const std::vector<const RectTransform*>& clips) {
  _place = _toCanvas * place.LocalToWorld();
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

CanvasPainter::Batch& CanvasPainter::BatchFor(Texture* letters, Texture* picture) {
  if (_used > 0) {
    Batch& last = *_batches[_used - 1];
    const bool fits = (!letters || !last.letters || last.letters == letters) &&
                      (!picture || !last.picture || last.picture == picture);
    if (fits) {
      if (letters) last.letters = letters;
      if (picture) last.picture = picture;
      return last;
    }
  }
  if (_used == _batches.size()) {
    _batches.push_back(std::make_unique<Batch>());
    _batches.back()->material.shader = Shader::Text;
  }
  Batch& batch = *_batches[_used++];
  batch.letters = letters;
  batch.picture = picture;
  batch.vertices.clear();
  batch.indices.clear();
  return batch;
}

void CanvasPainter::AddPicture(Texture* picture, const Quad& quad, const Colour& colour) {
  const PictureAtlas::Place place = _atlas.Find(picture);
  Vertex look;
  look.SetColour({colour.r, colour.g, colour.b, colour.a * _alpha});
  const Quad placed{quad.min, quad.max, place.min + Scale(quad.uvMin, place.size),
                    place.min + Scale(quad.uvMax, place.size)};
  Add(BatchFor(nullptr, place.texture), placed, look);
}

void CanvasPainter::AddLetter(Texture& letters, const Quad& quad, const Colour& colour, bool isOutline) {
  Vertex look;
  look.SetColour({colour.r, colour.g, colour.b, colour.a * _alpha});
  look.glow = isOutline ? 255 : 0;
  look.paint = 0;  // so the shader knows a letter
  Add(BatchFor(&letters, nullptr), quad, look);
}

void CanvasPainter::Add(Batch& batch, const Quad& quad, Vertex look) {
  auto corner = [&](const Vector2& at, const Vector2& uv) {
    return Corner{TransformPoint(_place, {at.x, at.y, 0}), uv};
  };
  const Corner corners[] = {
      corner(quad.min, quad.uvMin), corner({quad.max.x, quad.min.y}, {quad.uvMax.x, quad.uvMin.y}),
      corner(quad.max, quad.uvMax), corner({quad.min.x, quad.max.y}, {quad.uvMin.x, quad.uvMax.y})};
  look.normal = Vector3::Back;
  auto write = [&](const Corner* first, size_t count) {
    const auto start = static_cast<uint32_t>(batch.vertices.size());
    for (size_t i = 0; i < count; ++i) {
      look.position = first[i].position;
      look.uv = first[i].uv;
      batch.vertices.push_back(look);
      if (i >= 2)
        batch.indices.insert(batch.indices.end(),
                             {start, start + static_cast<uint32_t>(i), start + static_cast<uint32_t>(i) - 1});
    }
  };
  if (_edges.empty()) return write(corners, 4);
  std::vector<Corner> seen(corners, corners + 4);
  for (const Vector3& edge : _edges) Cut(seen, edge);
  write(seen.data(), seen.size());
}

void CanvasPainter::Cut(std::vector<Corner>& corners, const Vector3& edge) {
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
  static const ValueId letters = ValueIdOf("_MainTex"), picture = ValueIdOf("_DecalTex");
  for (size_t i = 0; i < _used; ++i) {
    Batch& batch = *_batches[i];
    // Without a picture it would take all for letters.
    if (!batch.picture) batch.picture = _atlas.Find(nullptr).texture;
    batch.material.values.Set(letters, batch.letters.Get());
    batch.material.values.Set(picture, batch.picture.Get());
    batch.mesh.Set(batch.vertices, batch.indices);
  }
}

bool CanvasPainter::HasLostLetters() const {
  return std::any_of(_batches.begin(), _batches.begin() + static_cast<ptrdiff_t>(_used),
                     [](const auto& batch) { return !batch->letters && !(batch->letters == Ref<Texture>()); });
}

void CanvasPainter::Collect(DrawList& list, const Transform& canvas, int order, int layer) {
  for (size_t i = 0; i < _used; ++i) {
    if (_batches[i]->indices.empty()) continue;
    Drawing drawing;
    drawing.mesh = &_batches[i]->mesh;
    drawing.material = &_batches[i]->material;
    drawing.matrix = canvas.LocalToWorld();
    drawing.layer = layer;
    drawing.order = order + static_cast<int>(i);
    list.items.push_back(drawing);
  }
}

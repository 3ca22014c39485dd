#include "engine/render/batches.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "engine/render/gpu_cache.h"
#include "engine/render/mesh.h"
#include "engine/render/texture.h"
#include "engine/render/texture_atlas.h"

namespace {

constexpr float DetailBelow = 1.3f;  // metres from its middle to its corners: wheels and antennas, but not crowns
constexpr size_t MaxJoined = 1000;   // vertices; larger meshes are drawn by themselves

void SetRows(Instance& instance, const Matrix4& matrix) {
  const float* m = matrix.m;
  for (int i = 0; i < 3; ++i) instance.rows[i] = {m[i], m[4 + i], m[8 + i], m[12 + i]};
}

struct Names {
  ValueId colour = ValueIdOf("_Color"), place = ValueIdOf("_MainTex_ST"), flash = ValueIdOf("_FlashAmount");
  ValueId texture = ValueIdOf("_MainTex"), decal = ValueIdOf("_DecalTex");
};
const Names& TheNames() {
  static const Names names;
  return names;
}

// Resolves a parameter: the renderer's own value, else the material's, else the global one.
struct Values {
  const ShaderParameters *own, *material, *global;

  const Vector4* Number(ValueId id) const {
    for (const ShaderParameters* set : {own, material, global}) {
      if (const Vector4* found = set ? set->Find(id) : nullptr) return found;
    }
    return nullptr;
  }
  Texture* Picture(ValueId id) const {
    for (const ShaderParameters* set : {own, material, global}) {
      if (const Ref<Texture>* found = set ? set->FindTexture(id) : nullptr) return found->Get();
    }
    return nullptr;
  }
};

Instance MakeInstance(const Drawing& item, const Values& values) {
  Instance instance;
  SetRows(instance, item.matrix);
  instance.colour = item.tint;
  if (const Vector4* colour = values.Number(TheNames().colour)) {
    instance.colour = item.tint * Colour{colour->x, colour->y, colour->z, colour->w};
  }
  if (const Vector4* place = values.Number(TheNames().place)) instance.place = *place;
  if (const Vector4* flash = values.Number(TheNames().flash)) instance.flash = flash->x;
  instance.facing = static_cast<float>(item.facing);
  instance.shadows = item.receivesShadows;
  return instance;
}

// Uses the picture's copy on the atlas, so that it needs no texture of its own. Returns false if it is not there.
bool TakeFromAtlas(Instance& instance, const Mesh& mesh, const Texture* picture, TextureAtlas& atlas) {
  const Vector4& part = instance.place;
  const bool isWithin = mesh.IsPictured() && std::min(part.z, part.z + part.x) >= 0 &&
                        std::max(part.z, part.z + part.x) <= 1 && std::min(part.w, part.w + part.y) >= 0 &&
                        std::max(part.w, part.w + part.y) <= 1;
  const bool isPlain = !picture || picture->Width() == 0;
  const TextureAtlas::Place place = isPlain                       ? atlas.White()
                                    : isWithin && picture->smooth ? atlas.PlaceOf(*picture)
                                                                  : TextureAtlas::Place();
  if (!place) return false;
  const Vector2 size = place.max - place.min, middle = (place.min + place.max) / 2;
  instance.place =
      isPlain ? Vector4{0, 0, middle.x, middle.y}
              : Vector4{part.x * size.x, part.y * size.y, place.min.x + part.z * size.x, place.min.y + part.w * size.y};
  instance.decal = place.page;
  return true;
}

// Everything on the atlas gets the same shader, so that it can be drawn together.
void SetTextures(Batch& batch, Instance& instance, const Drawing& item, const Values& values, GpuCache& cache,
                 TextureAtlas& atlas) {
  const Texture* picture = values.Picture(TheNames().texture);
  if (UsesAtlas(batch.shader)) {
    instance.shadows = batch.shader == Shader::Glow;
    instance.decal = 0;
    batch.shader = Shader::Clear;
    if (!TakeFromAtlas(instance, *item.mesh, picture, atlas)) batch.texture = cache.SlotOf(picture);
  } else {
    const Texture* decal = values.Picture(TheNames().decal);
    instance.decal = decal && decal->Width() > 0;
    batch.texture = cache.SlotOf(picture);
    batch.decal = cache.SlotOf(decal);
  }
}

bool CanBeJoined(const Drawing& item, Shader shader, const Instance& instance) {
  return UsesAtlas(shader) && item.facing == Facing::Own && item.copies.empty() && instance.flash == 0 &&
         item.mesh->Vertices().size() <= MaxJoined;
}

// Sort key: things with the same key are drawn together. The mesh comes before the textures, so that passes without
// colours can merge neighbours.
uint64_t KeyOf(const Batch& batch) {
  return static_cast<uint64_t>(batch.shader) << 60 | static_cast<uint64_t>(batch.mesh) << 44 |
         static_cast<uint64_t>(batch.part) << 36 | static_cast<uint64_t>(batch.outline) << 32 |
         static_cast<uint64_t>(batch.texture) << 16 | batch.decal;
}
uint64_t MeshAndPart(uint64_t key) { return key >> 36 & 0xffffff; }
constexpr uint64_t NoKey = ~0ull;

Box BoundsOf(const Drawing& item) {
  Box bounds = item.copies.empty() ? Around(item.mesh->Parts()[item.part].bounds, item.matrix) : item.bounds;
  if (item.facing == Facing::Own) return bounds;
  const Vector3& e = bounds.extents;
  bounds.extents += Vector3::One * std::max({e.x, e.y, e.z, 0.5f});  // it turns, and may reach as far to every side
  return bounds;
}

// Half of the transformed box's diagonal.
float RadiusOf(const Box& box, const Matrix4& matrix) {
  const float* m = matrix.m;
  const Vector3 x{m[0], m[1], m[2]}, y{m[4], m[5], m[6]}, z{m[8], m[9], m[10]}, &e = box.extents;
  return std::sqrt(Dot(x, x) * e.x * e.x + Dot(y, y) * e.y * e.y + Dot(z, z) * e.z * e.z);
}

// Whether `next` is the following part of the same mesh, with equal instance data: one draw call covers both.
bool Continues(const Batch& last, const Instance& as, const Batch& next, const Instance& instance) {
  return last.mesh == next.mesh && last.firstIndex + last.indexCount == next.firstIndex && last.count == 1 &&
         next.count == 1 && last.shader == next.shader && last.texture == next.texture && last.decal == next.decal &&
         last.outline == next.outline && std::memcmp(&as, &instance, sizeof instance) == 0;
}

// Projects a box onto a row of a matrix: it covers middle - spread to middle + spread.
struct Reach {
  float middle, spread;
};
Reach Along(const Matrix4& matrix, int row, const Box& box) {
  const float* m = matrix.m + row;
  const Vector3 &c = box.centre, &e = box.extents;
  return {m[0] * c.x + m[4] * c.y + m[8] * c.z + m[12],
          std::fabs(m[0]) * e.x + std::fabs(m[4]) * e.y + std::fabs(m[8]) * e.z};
}

bool IsInside(const Matrix4& viewProjection, const Box& box) {
  const Reach w = Along(viewProjection, 3, box);
  const float widest = w.middle + w.spread;
  for (int row = 0; row < 3; ++row) {
    const Reach reach = Along(viewProjection, row, box);
    if (reach.middle - reach.spread > widest || reach.middle + reach.spread < -widest) return false;
  }
  return true;
}

// Copies the mesh's vertices, in world space and with the instance's colour and texture coordinates.
void AddVertices(const Mesh& mesh, const Batch& part, const Instance& instance, BatchList& chosen) {
  const auto first = static_cast<uint32_t>(chosen.vertices.size());
  const Vector4& place = instance.place;
  const Colour& tint = instance.colour;
  for (const Vertex& vertex : mesh.Vertices()) {
    Vertex& copy = chosen.vertices.emplace_back(vertex);
    const Vector3& p = vertex.position;
    auto along = [&](const Vector4& row) { return row.x * p.x + row.y * p.y + row.z * p.z + row.w; };
    copy.position = {along(instance.rows[0]), along(instance.rows[1]), along(instance.rows[2])};
    const uint8_t* own = vertex.colour;
    copy.SetColour({tint.r * own[0] / 255, tint.g * own[1] / 255, tint.b * own[2] / 255, tint.a * own[3] / 255});
    if (vertex.page) continue;
    copy.uv = {vertex.uv.x * place.x + place.z, vertex.uv.y * place.y + place.w};
    copy.page = static_cast<uint8_t>(instance.decal);
  }
  const auto& indices = mesh.Indices();
  for (int i = 0; i < part.indexCount; ++i) chosen.indices.push_back(first + indices[part.firstIndex + i]);
}

}  // namespace

Box Around(const Box& box, const Matrix4& matrix) {
  const float* m = matrix.m;
  const Vector3& e = box.extents;
  return {TransformPoint(matrix, box.centre),
          {std::fabs(m[0]) * e.x + std::fabs(m[4]) * e.y + std::fabs(m[8]) * e.z,
           std::fabs(m[1]) * e.x + std::fabs(m[5]) * e.y + std::fabs(m[9]) * e.z,
           std::fabs(m[2]) * e.x + std::fabs(m[6]) * e.y + std::fabs(m[10]) * e.z}};
}

void PreparedFrame::Prepare(std::span<const Drawing> items, const ShaderParameters& globals, GpuCache& cache,
                            TextureAtlas& atlas) {
  static const Material plain;
  _things.clear();
  _instances.clear();
  _litLayers = 0;
  _litBounds = {};
  for (const Drawing& item : items) {
    const auto& parts = item.mesh->Parts();
    if (item.part >= static_cast<int>(parts.size())) continue;
    const Material& material = item.material ? *item.material : plain;
    const Values values{item.own, &material.values, &globals};
    Instance instance = MakeInstance(item, values);
    Thing thing{};
    Batch& batch = thing.batch;
    batch.shader = material.shader;
    // The alpha of opaque things would make the window itself transparent.
    if (batch.shader == Shader::Solid || batch.shader == Shader::Flat) instance.colour.a = 1;
    batch.part = item.part;
    batch.firstIndex = parts[item.part].first;
    batch.indexCount = parts[item.part].count;
    SetTextures(batch, instance, item, values, cache, atlas);
    if (CanBeJoined(item, batch.shader, instance)) {
      thing.joined = item.mesh;
    } else {
      batch.mesh = cache.SlotOf(*item.mesh);
    }
    if (!IsSeeThrough(material.shader)) batch.outline = item.outline;
    thing.key = KeyOf(batch);
    thing.bounds = BoundsOf(item);
    thing.anchor = item.anchor.value_or(thing.bounds.centre);
    thing.layer = item.layer;
    thing.order = item.order;
    const bool isFlat = thing.bounds.extents.y < FlatBelow;
    batch.isDetail =
        !item.copies.empty() || (item.outline && RadiusOf(parts[item.part].bounds, item.matrix) < DetailBelow);
    thing.castsShadows = item.castsShadows && material.shader == Shader::Solid && !isFlat;
    if (IsLit(material.shader)) AddToLit(thing);
    AddInstances(batch, instance, item.copies);
    _things.push_back(thing);
  }
}

void PreparedFrame::AddToLit(const Thing& thing) {
  if (_litLayers) {
    _litBounds.Grow(thing.bounds);
  } else {
    _litBounds = thing.bounds;
  }
  _litLayers |= 1u << thing.layer;
}

void PreparedFrame::AddInstances(Batch& batch, Instance instance, std::span<const Copy> copies) {
  batch.first = static_cast<int>(_instances.size());
  if (copies.empty()) _instances.push_back(instance);
  const Colour tint = instance.colour;
  for (const Copy& copy : copies) {
    std::copy(copy.rows, copy.rows + 3, instance.rows);
    instance.colour = tint * copy.colour;
    _instances.push_back(instance);
  }
  batch.count = static_cast<int>(_instances.size()) - batch.first;
}

// ---- Culling and sorting

struct PreparedFrame::Entry {
  int64_t order;
  uint64_t key;
  uint32_t thing;
  bool operator<(const Entry& b) const {
    return order != b.order ? order < b.order : key != b.key ? key < b.key : thing < b.thing;
  }
};

std::vector<PreparedFrame::Entry> PreparedFrame::Seen(Kind kind, const Matrix4& viewProjection, uint32_t mask) const {
  const bool isShadow = kind == Kind::Shadow || kind == Kind::LastingShadow;
  std::vector<Entry> entries;
  entries.reserve(_things.size());
  for (uint32_t i = 0; i < _things.size(); ++i) {
    const Thing& thing = _things[i];
    const bool seeThrough = IsSeeThrough(thing.batch.shader);
    if (isShadow ? !thing.castsShadows : seeThrough != (kind == Kind::SeeThrough)) continue;
    if (kind == Kind::LastingShadow && thing.batch.outline) continue;
    if (!(mask >> thing.layer & 1) || !IsInside(viewProjection, thing.bounds)) continue;
    int64_t order = 0;
    if (seeThrough) {
      const Vector4 clip = viewProjection * Vector4{thing.anchor.x, thing.anchor.y, thing.anchor.z, 1};
      const float depth = clip.w != 0 ? clip.z / clip.w : 0;
      order = (static_cast<int64_t>(thing.order) << 32) - static_cast<int64_t>(depth * 1e6f);
    }
    entries.push_back({order, isShadow ? MeshAndPart(thing.key) : thing.key, i});
  }
  std::sort(entries.begin(), entries.end());
  return entries;
}

void PreparedFrame::Choose(Kind kind, const Matrix4& viewProjection, uint32_t mask, BatchList& chosen) const {
  chosen.batches.clear();
  chosen.instances.clear();
  chosen.vertices.clear();
  chosen.indices.clear();
  uint64_t last = NoKey;
  for (const Entry& entry : Seen(kind, viewProjection, mask)) {
    const Thing& thing = _things[entry.thing];
    if (thing.joined) {
      Join(thing, chosen);
      last = NoKey;
      continue;
    }
    const auto first = _instances.begin() + thing.batch.first;
    if (last != NoKey && Continues(chosen.batches.back(), chosen.instances.back(), thing.batch, *first)) {
      chosen.batches.back().indexCount += thing.batch.indexCount;
      continue;
    }
    if (std::exchange(last, entry.key) != entry.key) {
      Batch& batch = chosen.batches.emplace_back(thing.batch);
      batch.first = static_cast<int>(chosen.instances.size());
      batch.count = 0;
    }
    chosen.batches.back().count += thing.batch.count;
    chosen.batches.back().isDetail &= thing.batch.isDetail;
    chosen.instances.insert(chosen.instances.end(), first, first + thing.batch.count);
  }
}

// Appends the thing to the last batch, or to a new one if textures or shader settings differ.
void PreparedFrame::Join(const Thing& thing, BatchList& chosen) const {
  const Instance& instance = _instances[thing.batch.first];
  Batch* open = chosen.batches.empty() ? nullptr : &chosen.batches.back();
  const bool goesOn = open && open->mesh == Batch::Joined && chosen.instances.back().shadows == instance.shadows &&
                      (!open->texture || !thing.batch.texture || open->texture == thing.batch.texture);
  if (!goesOn) {
    open = &chosen.batches.emplace_back(thing.batch);
    open->first = static_cast<int>(chosen.instances.size());
    open->firstIndex = static_cast<int>(chosen.indices.size());
    Instance& plain = chosen.instances.emplace_back();
    SetRows(plain, Matrix4());
    plain.colour = Colour::White;
    plain.shadows = instance.shadows;
  }
  open->texture = std::max(open->texture, thing.batch.texture);
  AddVertices(*thing.joined, thing.batch, instance, chosen);
  open->indexCount = static_cast<int>(chosen.indices.size()) - open->firstIndex;
}

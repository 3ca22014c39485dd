#include "engine/render/batches.h"

#include <algorithm>

#include "engine/render/gpu_store.h"
#include "engine/render/mesh.h"
#include "engine/render/texture.h"

namespace {

struct Names {
  ValueId colour = ValueIdOf("_Color"), place = ValueIdOf("_MainTex_ST"), flash = ValueIdOf("_FlashAmount");
  ValueId texture = ValueIdOf("_MainTex"), decal = ValueIdOf("_DecalTex");
};
const Names& TheNames() {
  static const Names names;
  return names;
}

// The renderer's own value, else the material's, else the global one.
struct Values {
  const ValueSet *own, *material, *global;

  const Vector4* Number(ValueId id) const {
    for (const ValueSet* set : {own, material, global}) {
      if (const Vector4* found = set ? set->Find(id) : nullptr) return found;
    }
    return nullptr;
  }
  Texture* Picture(ValueId id) const {
    for (const ValueSet* set : {own, material, global}) {
      if (const Ref<Texture>* found = set ? set->FindTexture(id) : nullptr) return found->Get();
    }
    return nullptr;
  }
};

Instance MakeInstance(const Drawing& item, const Values& values) {
  const float* m = item.matrix.m;
  Instance instance;
  for (int i = 0; i < 3; ++i) instance.rows[i] = {m[i], m[4 + i], m[8 + i], m[12 + i]};
  instance.colour = item.tint;
  if (const Vector4* colour = values.Number(TheNames().colour)) {
    instance.colour = item.tint * Colour{colour->x, colour->y, colour->z, colour->w};
  }
  if (const Vector4* place = values.Number(TheNames().place)) instance.place = *place;
  if (const Vector4* flash = values.Number(TheNames().flash)) instance.flash = flash->x;
  instance.facing = static_cast<float>(item.facing);
  instance.shadows = item.receivesShadows;
  const Texture* decal = values.Picture(TheNames().decal);
  instance.decal = decal && decal->Width() > 0;
  return instance;
}

// How far a box reaches along a row of a matrix: the centre's value and what the extents add or take.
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

}  // namespace

Box Around(const Box& box, const Matrix4& matrix) {
  const float* m = matrix.m;
  const Vector3& e = box.extents;
  return {TransformPoint(matrix, box.centre),
          {std::fabs(m[0]) * e.x + std::fabs(m[4]) * e.y + std::fabs(m[8]) * e.z,
           std::fabs(m[1]) * e.x + std::fabs(m[5]) * e.y + std::fabs(m[9]) * e.z,
           std::fabs(m[2]) * e.x + std::fabs(m[6]) * e.y + std::fabs(m[10]) * e.z}};
}

void PreparedFrame::Prepare(std::span<const Drawing> items, const ValueSet& globals, GpuStore& store) {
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
    Thing thing;
    thing.batch = {material.shader,
                   store.SlotOf(*item.mesh),
                   item.part,
                   store.SlotOf(values.Picture(TheNames().texture)),
                   store.SlotOf(values.Picture(TheNames().decal)),
                   0,
                   1,
                   parts[item.part].first,
                   parts[item.part].count};
    const Batch& b = thing.batch;
    thing.key = static_cast<uint64_t>(b.shader) << 56 | static_cast<uint64_t>(b.texture) << 42 |
                static_cast<uint64_t>(b.decal) << 28 | static_cast<uint64_t>(b.mesh) << 8 | b.part;
    thing.bounds = Around(item.mesh->Bounds(), item.matrix);
    if (item.facing != Facing::Own) {  // may reach as far in any direction
      const Vector3& e = thing.bounds.extents;
      thing.bounds.extents += Vector3::One * std::max({e.x, e.y, e.z, 0.5f});
    }
    thing.anchor = item.anchor.value_or(thing.bounds.centre);
    thing.layer = item.layer;
    thing.order = item.order;
    thing.castsShadows = item.castsShadows && material.shader == Shader::Solid;
    if (IsLit(material.shader)) {
      if (_litLayers) _litBounds.Grow(thing.bounds);
      if (!_litLayers) _litBounds = thing.bounds;
      _litLayers |= 1u << item.layer;
    }
    _things.push_back(thing);
    _instances.push_back(MakeInstance(item, values));
  }
}

void PreparedFrame::Choose(Kind kind, const Matrix4& viewProjection, uint32_t mask, BatchList& chosen) const {
  struct Entry {
    int64_t order;
    uint64_t key;
    uint32_t thing;
    bool operator<(const Entry& b) const {
      return order != b.order ? order < b.order : key != b.key ? key < b.key : thing < b.thing;
    }
  };
  std::vector<Entry> entries;
  entries.reserve(_things.size());
  for (uint32_t i = 0; i < _things.size(); ++i) {
    const Thing& thing = _things[i];
    const bool seeThrough = IsSeeThrough(thing.batch.shader);
    if (kind == Kind::Shadow ? !thing.castsShadows : seeThrough != (kind == Kind::SeeThrough)) continue;
    if (!(mask >> thing.layer & 1) || !IsInside(viewProjection, thing.bounds)) continue;
    int64_t order = 0;
    if (seeThrough) {
      const Vector4 clip = viewProjection * Vector4{thing.anchor.x, thing.anchor.y, thing.anchor.z, 1};
      const float depth = clip.w != 0 ? clip.z / clip.w : 0;
      order = (static_cast<int64_t>(thing.order) << 32) - static_cast<int64_t>(depth * 1e6f);
    }
    entries.push_back({order, kind == Kind::Shadow ? thing.key & 0xfffffff : thing.key, i});
  }
  std::sort(entries.begin(), entries.end());

  chosen.batches.clear();
  chosen.instances.clear();
  uint64_t last = ~0ull;
  for (const Entry& entry : entries) {
    if (entry.key != last) {
      chosen.batches.push_back(_things[entry.thing].batch);
      chosen.batches.back().first = static_cast<int>(chosen.instances.size());
      chosen.batches.back().count = 0;
      last = entry.key;
    }
    ++chosen.batches.back().count;
    chosen.instances.push_back(_instances[entry.thing]);
  }
}

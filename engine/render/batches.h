// Sorts what is to be drawn into few calls to the device: things of one mesh, shader and textures are drawn together.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/render/draw_list.h"
#include "engine/render/material.h"

class GpuStore;

// What differs between things that are drawn together; laid out as the shaders read it.
struct Instance {
  Vector4 rows[3];  // of the matrix
  Colour colour;
  Vector4 place{1, 1, 0, 0};      // of the main texture: scale and offset
  float flash = 0;                // blend to white
  float facing = 0, shadows = 1;  // Facing; whether shadows fall on it
  float decal = 0;                // whether it wears one
};

struct Batch {
  Shader shader;
  int mesh, part, texture, decal;
  int first, count;            // of the instances
  int firstIndex, indexCount;  // of the mesh
};

struct BatchList {
  std::vector<Batch> batches;
  std::vector<Instance> instances;
};

// All things of one frame with their values settled, for every camera and the sun to choose from.
class PreparedFrame {
 public:
  void Prepare(std::span<const Drawing> items, const ValueSet& globals, GpuStore& store);

  enum class Kind { Opaque, SeeThrough, Shadow };
  // What lies at least partly within the matrix's clip space. See-through things come in their order, then from far to
  // near.
  void Choose(Kind kind, const Matrix4& viewProjection, uint32_t mask, BatchList& chosen) const;
  // Around all that the sun lights.
  const Box& LitBounds() const { return _litBounds; }
  bool HasLit(uint32_t mask) const { return _litLayers & mask; }

 private:
  struct Thing {
    Batch batch;
    uint64_t key;
    Box bounds;
    Vector3 anchor;
    int layer, order;
    bool castsShadows;
  };
  std::vector<Thing> _things;
  std::vector<Instance> _instances;
  Box _litBounds;
  uint32_t _litLayers = 0;
};

inline bool IsSeeThrough(Shader shader) { return shader != Shader::Solid && shader != Shader::Flat; }
inline bool IsLit(Shader shader) { return shader == Shader::Solid || shader == Shader::ClearSolid; }

// Sorts what is to be drawn into few calls to the device: things of one mesh, shader and textures are drawn together,
// and so are see-through things with few corners, whatever mesh they have.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/render/draw_list.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"

class GpuCache;
class TextureAtlas;

// What differs between things that are drawn together; laid out as the shaders read it.
struct Instance {
  Vector4 rows[3];  // of the matrix
  Colour colour;
  Vector4 place{1, 1, 0, 0};  // of the main texture: scale and offset
  float flash = 0;            // blend to white
  float facing = 0;           // Facing
  float shadows = 1;          // whether shadows fall on it; of things on the atlas: whether it adds its colour
  float decal = 0;            // whether it wears one; of things on the atlas: their page
};

struct Batch {
  static constexpr int Joined = 0;  // in place of a mesh: the list's own vertices

  Shader shader;
  int mesh, part, texture, decal;
  int first, count;            // of the instances
  int firstIndex, indexCount;  // of the mesh
  int outline = 0;             // Drawing::outline
  bool isDetail = false;       // so small that passes for what is round it leave it out
};

struct BatchList {
  std::vector<Batch> batches;
  std::vector<Instance> instances;
  std::vector<Vertex> vertices;
  std::vector<uint32_t> indices;
};

// All things of one frame with their values settled, for every camera and the sun to choose from.
class PreparedFrame {
 public:
  void Prepare(std::span<const Drawing> items, const ShaderParameters& globals, GpuCache& cache, TextureAtlas& atlas);

  enum class Kind { Opaque, SeeThrough, Shadow, LastingShadow };  // without that of outlined things: they move
  // What lies at least partly within the matrix's clip space. See-through things come in their order, then from far to
  // near.
  void Choose(Kind kind, const Matrix4& viewProjection, uint32_t mask, BatchList& chosen) const;
  // Around all that the sun lights.
  const Box& LitBounds() const { return _litBounds; }
  bool HasLit(uint32_t mask) const { return _litLayers & mask; }

 private:
  struct Thing {
    Batch batch;  // its instances are those of the frame
    uint64_t key;
    const Mesh* joined;  // whose vertices are copied; none: it is drawn as its own mesh
    Box bounds;
    Vector3 anchor;
    int layer, order;
    bool castsShadows;
  };
  struct Entry;
  void AddToLit(const Thing& thing);
  void AddInstances(Batch& batch, Instance instance, std::span<const Copy> copies);
  std::vector<Entry> Seen(Kind kind, const Matrix4& viewProjection, uint32_t mask) const;  // in the order of drawing
  void Join(const Thing& thing, BatchList& chosen) const;

  std::vector<Thing> _things;
  std::vector<Instance> _instances;
  Box _litBounds;
  uint32_t _litLayers = 0;
};

inline bool UsesAtlas(Shader shader) { return shader == Shader::Clear || shader == Shader::Glow; }
inline bool IsSeeThrough(Shader shader) { return shader == Shader::ClearSolid || UsesAtlas(shader); }
inline bool IsLit(Shader shader) { return shader != Shader::Flat && !UsesAtlas(shader); }

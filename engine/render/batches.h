// Groups what is to be drawn into few draw calls. Things with the same mesh, shader and textures are drawn together
// (instancing), and so are transparent things with few vertices, whatever their meshes (dynamic batching).
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/render/draw_list.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"

class GpuCache;
class TextureAtlas;

// Data of one instance, laid out as the shaders read it.
struct Instance {
  Vector4 rows[3];  // of the matrix
  Colour colour;
  Vector4 place{1, 1, 0, 0};  // of the main texture: scale and offset
  float flash = 0;            // blend to white
  float facing = 0;           // Facing
  float shadows = 1;          // whether it receives shadows; on the atlas: whether it is blended additively
  float decal = 0;            // whether it has one; on the atlas: its page
};

struct Batch {
  static constexpr int Joined = 0;  // in `mesh`: uses the list's own vertices

  Shader shader;
  int mesh, part, texture, decal;
  int first, count;            // of the instances
  int firstIndex, indexCount;  // of the mesh
  int outline = 0;             // Drawing::outline
  bool isDetail = false;       // too small to matter for ambient occlusion and hidden outlines
};

struct BatchList {
  std::vector<Batch> batches;
  std::vector<Instance> instances;
  std::vector<Vertex> vertices;
  std::vector<uint32_t> indices;
};

// All things of one frame, with their parameters resolved. Each camera and the shadow map choose from them.
class PreparedFrame {
 public:
  void Prepare(std::span<const Drawing> items, const ShaderParameters& globals, GpuCache& cache, TextureAtlas& atlas);

  enum class Kind { Opaque, SeeThrough, Shadow, LastingShadow };  // the last without outlined things, which move
  // Frustum culling: chooses what lies at least partly within the matrix's clip space. Transparent things are sorted by
  // their order, then from far to near.
  void Choose(Kind kind, const Matrix4& viewProjection, uint32_t mask, BatchList& chosen) const;
  // Bounds of everything that is lit.
  const Box& LitBounds() const { return _litBounds; }
  bool HasLit(uint32_t mask) const { return _litLayers & mask; }

 private:
  struct Thing {
    Batch batch;  // its instances are those of the frame
    uint64_t key;
    const Mesh* joined;  // its vertices are copied into the list; null if it is drawn as a mesh of its own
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

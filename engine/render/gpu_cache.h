// Meshes and textures in GPU memory, uploaded at their first use and again when they change.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/object/ref.h"

class Mesh;
class TextureAtlas;
class Texture;
struct Vertex;

class GpuCache {
 public:
  GpuCache();
  ~GpuCache();  // with the context current

  // Return the index of the copy, which stays the same as long as the mesh or texture lives.
  int SlotOf(const Mesh& mesh);
  int SlotOf(const Texture* texture);  // null: plain white
  unsigned NameOf(int texture) const { return _textures[texture].name; }

  // Fills mesh 0, which holds vertices for the next draw calls only.
  void SetPassing(std::span<const Vertex> vertices, std::span<const uint32_t> indices);

  // Uploads what is new on the atlas, and binds its pictures and letters.
  void BindAtlas(TextureAtlas& atlas, int pictureUnit, int letterUnit);
  void Bind(int texture, int unit) const;
  // Binds the mesh's vertices and indices. The caller sets the instance attributes.
  void BindMesh(int mesh) const;

  void DropGone();  // frees copies of destroyed meshes and textures

  double uploadSeconds = 0;  // time that the driver took for meshes; the reader resets it

 private:
  struct MeshCopy {
    Ref<Mesh> mesh;
    int version = 0;
    unsigned array = 0, vertices = 0, indices = 0;
  };
  struct TextureCopy {
    Ref<Texture> texture;
    int version = 0;
    unsigned name = 0;
  };
  struct PagesCopy {
    unsigned name = 0;
    int count = 0;  // of pages that fit
  };
  static void Upload(MeshCopy& copy, std::span<const Vertex> vertices, std::span<const uint32_t> indices,
                     unsigned usage);
  static void Upload(TextureCopy& copy, const Texture& texture);
  template <class Pages>
  static void Upload(PagesCopy& copy, Pages& pages);
  template <class Pages>
  static void Grow(PagesCopy& copy, const Pages& pages);

  std::vector<MeshCopy> _meshes;
  std::vector<TextureCopy> _textures;
  PagesCopy _pictures, _letters;
};

// Copies of meshes and textures in the graphics device's memory, made at their first use and renewed when they change.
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

  // Numbers of copies; they stay the same as long as the thing lives.
  int SlotOf(const Mesh& mesh);
  int SlotOf(const Texture* texture);  // none: plain white
  unsigned NameOf(int texture) const { return _textures[texture].name; }

  // Mesh 0: what is only drawn now.
  void SetPassing(std::span<const Vertex> vertices, std::span<const uint32_t> indices);

  // Brings the copy of the atlas up to date and binds its pictures and letters.
  void BindAtlas(TextureAtlas& atlas, int pictureUnit, int letterUnit);
  void Bind(int texture, int unit) const;
  // Binds the mesh's vertices. Attributes of instances are read from the buffer that is bound then.
  void BindMesh(int mesh) const;

  void DropGone();  // copies of what is gone

  double uploadSeconds = 0;  // that the driver took for meshes; whoever reads it sets it back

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
    int count = 0;  // of pages for which there is room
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

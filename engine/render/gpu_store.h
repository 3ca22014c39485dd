// Copies of meshes and textures in the graphics device's memory, made at their first use and renewed when they change.
#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "engine/object/ref.h"

class Mesh;
class Texture;

class GpuStore {
 public:
  GpuStore();
  ~GpuStore();  // with the context current

  // Numbers of copies; they stay the same as long as the thing lives.
  int SlotOf(const Mesh& mesh);
  int SlotOf(const Texture* texture);  // none: plain white

  void Bind(int texture, int unit) const;
  // Binds the mesh's vertices. Attributes of instances are read from the buffer that is bound then.
  void BindMesh(int mesh) const;

  void DropGone();  // copies of what is gone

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
  static void Upload(MeshCopy& copy, const Mesh& mesh);
  static void Upload(TextureCopy& copy, const Texture& texture);

  std::vector<MeshCopy> _meshes;
  std::vector<TextureCopy> _textures;
};

// The triangles of a level, sorted into the cells of a grid, for decals that are made from them. It stands on the
// object under which the level's meshes lie.
#pragma once

#include <future>
#include <vector>

#include "engine/math/box.h"
#include "engine/object/asset.h"
#include "engine/object/component.h"
#include "game/effects/triangle_box.h"

class Description;

class DecalMeshInfo : public Asset {
 public:
  static void Describe(Description& d);
  void OnLoaded() override;

  // Three numbers of vertices for each triangle; places are in the world.
  struct MeshBucket {
    static void Describe(Description& d);
    std::vector<Vector3> vertices;
    std::vector<int> triangles;
  };

  const std::vector<MeshBucket>& MeshBuckets() const { return _meshBucket; }
  void SetMeshBuckets(std::vector<MeshBucket> buckets) { _meshBucket = std::move(buckets); }

 private:
  friend class DecalCollider;
  std::vector<MeshBucket> _meshBucket;  // one for each cell, x first, then y, then z
};

class DecalCollider : public Component {
 public:
  static void Describe(Description& d);
  using Buckets = std::vector<const DecalMeshInfo::MeshBucket*>;

  Buckets ReturnBucket(const Box& box) const;                                    // all cells that meet it
  const DecalMeshInfo::MeshBucket* ReturnBucket(const Vector3& position) const;  // none outside the grid

  // Once; unless the content has the cells, from all meshes below its object, which is done beside the game and takes
  // some frames. False until then, and as long as the meshes were not drawn yet: models have no triangles before.
  bool Bake();
  // Its steps: the grid grows round the meshes, and the cells are filled.
  void FitMesh();
  void GenerateVoxelData(const TriAABBOverlap::BoundHierarchy& root);

  Box bounds{{}, {25, 25, 25}};
  Ref<DecalMeshInfo> decalMeshInfo;

 private:
  template <class F>
  void ForCells(const Box& box, F visit) const;
  Box CellAt(int x, int y, int z) const;
  std::vector<DecalMeshInfo::MeshBucket> FillCells(const TriAABBOverlap::BoundHierarchy& root) const;
  size_t IndexOf(int x, int y, int z) const { return x + static_cast<size_t>(_xDensity) * (y + _yDensity * z); }

  int _xDensity = 8, _yDensity = 8, _zDensity = 8;  // cells along each axis
  DecalMeshInfo _baked;
  std::future<std::vector<DecalMeshInfo::MeshBucket>> _baking;  // reads the members above
  int _bakedAt = 0;                                             // number of the frame
};

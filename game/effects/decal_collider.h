// The triangles of a level in a grid, from which decals are made. Belongs on the parent object of the level's meshes.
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

  // Three vertex indices for each triangle; positions in world space.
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

  Buckets ReturnBucket(const Box& box) const;                                    // all cells that overlap it
  const DecalMeshInfo::MeshBucket* ReturnBucket(const Vector3& position) const;  // null outside the grid

  // Fills the grid once from all meshes below its object, unless the content includes the cells. This runs on another
  // thread and takes some frames. Returns false until it is done, and while the meshes have not been drawn yet, as
  // models have no triangles before.
  bool Bake();
  // The two steps of Bake: fits the grid to the meshes, and fills its cells.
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
  std::future<std::vector<DecalMeshInfo::MeshBucket>> _baking;  // its thread reads the members above
  int _bakedAt = 0;                                             // frame at which the result is collected
};

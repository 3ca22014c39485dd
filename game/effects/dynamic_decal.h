// Decal: projects a picture onto all surfaces in its box, the unit cube of its transform. The picture spans x and y and
// is projected along z. Used for tyre marks, arrows and stains of a level.
//
// Needs a MeshRenderer on its object, whose material holds the picture. The mesh is built once, when the level is
// loaded.
#pragma once

#include <vector>

#include "engine/content/layers.h"
#include "engine/object/component.h"
#include "engine/render/mesh.h"
#include "game/effects/decal_polygon.h"

class Collider;
class DecalCollider;
class Description;
class MeshRenderer;

class DynamicDecal : public Component {
 public:
  static void Describe(Description& d);
  static constexpr int BUFFER_SIZE = 5000;  // vertices; larger decals are cut short

  // To build it: ResetBuffers, one or more of the next three, Push, UpdateMesh.
  void ResetBuffers();
  void BuildDecalForObject(SceneObject* affectedObject);                   // with its children
  Routine BuildDecalForObjectAsync(std::vector<Ref<Collider>> colliders);  // one per frame; pushes and updates too
  void BuildFromDecalCollider();
  void Push(float distance, int vertexCount);
  void UpdateMesh();

  int VertexCount() const { return static_cast<int>(_vertices.size()); }
  int IndexCount() const { return static_cast<int>(_indices.size()); }

  void OnEnable() override;
  void OnStart() override;

  float pushDistance = 0.01f;  // metres off the surface
  float maxAngle = 90;         // greatest angle between a surface and the decal, in degrees

 private:
  Routine Build();
  void AddTriangle(const Vector3& a, const Vector3& b, const Vector3& c, bool fromGrid);
  void AddPolygon(const DecalPolygon& polygon, const Vector3& normal);
  uint32_t AddVertex(const Vector3& position, const Vector3& normal);
  bool HasRoom(size_t corners);

  bool _allowDuplicateVertices = true;  // faster to build, slower to draw
  LayerMask _filterMasks;
  Ref<DecalCollider> _decalCollider;
  Ref<MeshRenderer> _meshFilter;
  Mesh _mesh;
  std::vector<Vertex> _vertices;
  std::vector<uint32_t> _indices;
  bool _isFull = false;
};

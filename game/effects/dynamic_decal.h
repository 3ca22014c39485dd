// Lays a picture over whatever stands in its box: the unit cube of its transform, in which the picture lies across x
// and y and is thrown along z. Tyre marks, arrows and stains of a level are made so.
//
// It has a MeshRenderer beside it, whose material holds the picture. The mesh is made when its level is loaded, and is
// only drawn from then on.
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
  static constexpr int BUFFER_SIZE = 5000;  // vertices; what needs more is cut short

  // A whole build: ResetBuffers, one or more of the next three, Push, UpdateMesh.
  void ResetBuffers();
  void BuildDecalForObject(SceneObject* affectedObject);                   // all meshes of it and below it
  Routine BuildDecalForObjectAsync(std::vector<Ref<Collider>> colliders);  // one in each frame, to its end
  void BuildFromDecalCollider();
  void Push(float distance, int vertexCount);
  void UpdateMesh();

  int VertexCount() const { return static_cast<int>(_vertices.size()); }
  int IndexCount() const { return static_cast<int>(_indices.size()); }

  void OnEnable() override;
  void OnStart() override;

  float pushDistance = 0.01f;  // metres off the surface
  float maxAngle = 90;         // degrees by which a surface may turn away from the decal

 private:
  Routine Build();
  void AddTriangle(const Vector3& a, const Vector3& b, const Vector3& c, bool fromGrid);
  void AddPolygon(const DecalPolygon& polygon, const Vector3& normal);
  uint32_t AddVertex(const Vector3& position, const Vector3& normal);
  bool HasRoom(size_t corners);

  bool _allowDuplicateVertices = true;  // quicker to make, larger to draw
  LayerMask _filterMasks;
  Ref<DecalCollider> _decalCollider;
  Ref<MeshRenderer> _meshFilter;
  Mesh _mesh;
  std::vector<Vertex> _vertices;
  std::vector<uint32_t> _indices;
  bool _isFull = false;
};

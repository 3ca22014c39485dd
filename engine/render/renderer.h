// Base class of components that draw something at their object's position. They do so while they are enabled, their
// object is active, and its layer is in the camera's mask.
#pragma once

#include <vector>

#include "engine/math/box.h"
#include "engine/math/matrix.h"
#include "engine/object/component.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"

class Atmosphere;
class Description;
class DrawList;
class Palette;
struct Drawing;

class Renderer : public Component {
 public:
  static void Describe(Description& d);

  // Of the first part of the mesh. Null: a plain white solid.
  Material* GetMaterial() const { return _materials.empty() ? nullptr : _materials[0].Get(); }
  void SetMaterial(Material* material) { _materials.assign(1, material); }

  // Shader parameters of this renderer. They override the material's, which override the global ones, and survive a
  // change of material. To change some, write the changed copy back; an empty set removes all.
  ShaderParameters Values() const { return _values; }
  void SetValues(ShaderParameters values) { _values = std::move(values); }

  virtual Box Bounds() const = 0;  // in the world

  bool castsShadows = true;
  bool receivesShadows = true;
  uint8_t outline = 0;  // set by Silhouette
  int order = 0;        // among transparent things: lower ones are drawn first, equal ones from far to near

  void OnEnable() override;
  void OnDisable() override;

 protected:
  friend class Graphics;
  // Adds what is to be drawn in this frame.
  virtual void Collect(DrawList& list) = 0;
  // Returns a Drawing with this renderer's settings; the caller sets the matrix.
  Drawing Draw(Mesh& mesh, int part = 0) const;
  bool IsPlain() const;         // enabled, and drawn in the mesh's own colours only
  Palette* OwnPalette() const;  // of the Atmosphere above it that a camera names; null: the level's palette applies

 private:
  std::vector<Ref<Material>> _materials;  // one for each part; the last one serves all further parts
  ShaderParameters _values;
  int _place = -1;  // index in the list of enabled renderers
  Ref<Atmosphere> _atmosphere;
};

// Draws a mesh.
class MeshRenderer : public Renderer {
 public:
  static void Describe(Description& d);

  Mesh* GetMesh() const { return _mesh.Get(); }
  void SetMesh(Mesh* mesh);
  Box Bounds() const override;
  void OnMoved() override;
  void OnEnable() override;

 protected:
  void Collect(DrawList& list) override;

 private:
  friend class StaticBatching;
  const Matrix4& Place() const;
  bool IsStill() const;  // plain scenery that has not moved for a while

  Ref<Mesh> _mesh;
  mutable Matrix4 _matrix;
  mutable bool _moved = true;
  int _movedAt = 0;          // number of the frame
  bool _isJoined = false;    // StaticBatching draws it
  bool _isRestless = false;  // has moved after it was merged, and will not be merged again
};

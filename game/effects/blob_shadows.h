// What darkens the ground where the sun's own shadows are too dear: round shadows under vehicles, and the shadows of
// the level itself, drawn beforehand. A level has one of each (content/templates/ground-shadows).
#pragma once

#include <memory>

#include "engine/math/vector.h"
#include "engine/object/component.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/render/render_texture.h"
#include "engine/time/routine.h"

class Camera;
class Description;
class VehicleLibrary;

// Draws one blob for each vehicle, as seen from above.
class RenderBlobShadows : public Component {
 public:
  static void Describe(Description& d);

  static void Toggle(bool enabled);  // whether they are wanted
  static void Set();                 // a room begins
  static void Clear();               // it is left

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnStart() override;
  void OnLateFrame() override;
  void OnDestroy() override;

 private:
  Ref<Mesh> _proxyMesh;
  Ref<RenderTexture> _renderTexture;
  Ref<Material> _material;
  Vector4 _dimensions{100, 100, 0, 0};  // half of the height that is covered; that / y is the aspect; z, w: the place
  Ref<Camera> _camera;
};

// The level's shadows as a picture, and where that lies.
class SetMapProperties : public Component {
 public:
  static void Describe(Description& d);
  static void Set();
  static void Clear();

  void OnCreate() override;
  void OnDisable() override { Clear(); }

 private:
  Routine DrawShadows();  // at the moment when they are first needed

  Ref<Texture> _shadowMap;                          // none: drawn from the level when a room begins
  Vector4 _uvSettings{0.005f, 0.005f, 0.5f, 0.5f};  // scale and offset
  std::unique_ptr<RenderTexture> _drawn;
  RoutineHandle _drawing;
};

// Moves the borders of a floor's colours by how many vehicles there are of each rarity.
class SetFloorMaterials : public Component {
 public:
  static void Describe(Description& d);
  void OnStart() override;

 private:
  Ref<VehicleLibrary> _library;
  int _commonOffset = -22, _rareOffset = 12, _epicOffset = 7, _legendaryOffset = 64;
  float _carWidth = 8;
};

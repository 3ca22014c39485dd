// Cheap shadows for devices on which the sun's real shadows are too slow: round shadows under vehicles (blob shadows),
// and a baked shadow map of the level. A level has one of each (content/templates/ground-shadows).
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

// Draws a blob for each vehicle into a texture, seen from above.
class RenderBlobShadows : public Component {
 public:
  static void Describe(Description& d);

  static void Toggle(bool enabled);  // turns them on or off
  static void Set();                 // call when a room begins
  static void Clear();               // call when the room is left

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
  Vector4 _dimensions{100, 100, 0, 0};  // x: half the height of the area; x / y: aspect ratio; z, w: position
  Ref<Camera> _camera;
};

// The level's shadow map, and its position.
class SetMapProperties : public Component {
 public:
  static void Describe(Description& d);
  static void Set();
  static void Clear();

  void OnCreate() override;
  void OnDisable() override { Clear(); }

 private:
  Routine DrawShadows();  // when they are first needed

  Ref<Texture> _shadowMap;                          // null: rendered from the level when a room begins
  Vector4 _uvSettings{0.005f, 0.005f, 0.5f, 0.5f};  // scale and offset
  std::unique_ptr<RenderTexture> _drawn;
  RoutineHandle _drawing;
};

// Moves the borders between a floor's colours according to the number of vehicles of each rarity.
class SetFloorMaterials : public Component {
 public:
  static void Describe(Description& d);
  void OnStart() override;

 private:
  Ref<VehicleLibrary> _library;
  int _commonOffset = -22, _rareOffset = 12, _epicOffset = 7, _legendaryOffset = 64;
  float _carWidth = 8;
};

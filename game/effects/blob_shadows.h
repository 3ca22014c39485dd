// What darkens the ground where the sun's own shadows are too dear: round shadows under vehicles, and the shadows of
// the level itself, drawn beforehand.
#pragma once

#include "engine/math/vector.h"
#include "engine/object/component.h"
#include "engine/render/texture.h"

class Description;

// In a level: draws one blob for each vehicle.
class RenderBlobShadows : public Component {
 public:
  static void Describe(Description& d);

  static void Toggle(bool enabled);  // whether they are wanted; seen from the next Set on
  static void Set();                 // a room begins
  static void Clear();               // it is left
};

// In a level: its shadows as a picture, and where that lies.
class SetMapProperties : public Component {
 public:
  static void Describe(Description& d);
  static void Set();
  static void Clear();

  void OnCreate() override;
  void OnDisable() override { Clear(); }

 private:
  Ref<Texture> _shadowMap;
  Vector4 _uvSettings{0.005f, 0.005f, 0.5f, 0.5f};  // scale and offset
};

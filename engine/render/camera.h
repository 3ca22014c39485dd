// A camera at its object's position that looks along the object's forward axis.
#pragma once

#include "engine/content/layers.h"
#include "engine/math/colour.h"
#include "engine/math/matrix.h"
#include "engine/object/component.h"
#include "engine/object/enum.h"

class Atmosphere;
class RenderTexture;
struct View;

enum class Clearing {
  Nothing,  // keeps what cameras of lower depth drew
  Colour,
  Backdrop  // the gradient of its Atmosphere
};
inline const EnumMembers& MembersOf(Clearing) {
  static const EnumMembers members{{"Nothing", 0}, {"Colour", 1}, {"Backdrop", 2}};
  return members;
}

class Camera : public Component {
 public:
  static void Describe(Description& d);

  bool isMain = false;
  bool orthographic = true;
  float size = 15;         // orthographic: half of the visible height, in metres
  float fieldOfView = 50;  // perspective: vertical, in degrees
  // 0: the two above apply on every screen. Otherwise they apply at this aspect ratio (width / height), and all other
  // screens show the same width.
  float widthAspect = 0;
  // Narrower screens show as much width as one of this aspect ratio. Upright tablets also show as much height as
  // phones, since buttons and texts cover the same part of it.
  float leastAspect = 0;
  float near = 0.3f, far = 200;
  LayerMask mask = LayerMask::Everything;
  int depth = 0;               // drawing order; higher ones draw over lower ones
  Ref<RenderTexture> target;   // in place of the screen
  bool seesLight = false;      // draws only sunlight: white where it falls, black in the shadows of static things
  Ref<Atmosphere> atmosphere;  // null: the level's
  Clearing clearing = Clearing::Backdrop;
  Colour clearColour{0.2f, 0.3f, 0.5f, 1};

  // Screen points are pixels of the drawing area, viewport points 0 to 1, both from the bottom left. The third number
  // is always the distance along the camera's forward axis. They use the current transform, and also work while the
  // camera is disabled.
  Vector3 WorldToScreen(const Vector3& world) const;
  Vector3 WorldToViewport(const Vector3& world) const;
  Vector3 ScreenToWorld(const Vector3& screen) const;
  Vector3 ViewportToWorld(const Vector3& viewport) const;

  float Aspect() const;  // width / height of the drawing area
  View GetView() const;

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  float HalfHeightAt(float distance) const;  // of the visible area
  Vector2 HalfSizeAt(float distance) const;
};
